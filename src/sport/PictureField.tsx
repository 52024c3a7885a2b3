import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { tell } from '../core/tell';
import { thumb } from '../core/text/thumb';
import { storeMedia } from '../data/kit/storeMedia';
import { type PictureKind, pickPicture } from '../shell/pictures/pickPicture';
import { RADIUS, ROW_GAP, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { Icon, type LineIcon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import type { Uploads } from './useUploads';

interface PictureFieldProps {
  /** What it is: "Logo". */
  name: string;
  label: string;
  shape: Exclude<PictureKind, 'gallery'>;
  /** Stands there until there is a picture. */
  icon: LineIcon;
  hint: string;
  url: string | null;
  onChange: (url: string | null) => void;
  /** Of the form, which has to wait for them before it saves. */
  uploads: Uploads;
}

/** A picture that a form holds: chosen, cut and uploaded by one tap. */
export function PictureField({ name, label, shape, icon, hint, url, onChange, uploads }: PictureFieldProps) {
  const roles = useRoles();
  const [isUploading, setUploading] = useState(false);

  const pick = async () => {
    const media = await pickPicture(shape);
    if (!media) return;
    setUploading(true);
    await uploads.add(async (signal) => {
      const stored = await storeMedia('logo', media, { signal }).catch(() => null);
      if (signal.aborted) return false;
      if (stored) onChange(stored);
      else tell(`${name} upload failed — you can add it later.`, 'error');
      return !!stored;
    });
    setUploading(false);
  };

  const title = isUploading
    ? 'Uploading…'
    : url
      ? `${name} added — tap to change`
      : `Upload a ${name.toLowerCase()}`;
  return (
    <View style={styles.group}>
      <Text variant="over">{label}</Text>
      <View style={[styles.row, { backgroundColor: roles.fill, borderColor: roles.line }]}>
        <PressableScale
          accessibilityLabel={title}
          accessibilityHint={hint}
          disabled={isUploading}
          onPress={() => void pick()}
          style={styles.picker}
        >
          <SmartImage source={url && thumb.avatarLg(url)} fallbackIcon={icon} style={styles.picture} />
          <View style={styles.words}>
            <Text variant="row">{title}</Text>
            <Text variant="caption">{hint}</Text>
          </View>
          {isUploading ? (
            <ActivityIndicator size={20} color={roles.primaryInk} />
          ) : (
            !url && <Icon name="upload" size={20} color="primaryInk" />
          )}
        </PressableScale>
        {!!url && !isUploading && (
          <Button
            kind="ghost"
            label="Remove"
            accessibilityLabel={`Remove ${name.toLowerCase()}`}
            onPress={() => onChange(null)}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', borderWidth: 1, borderRadius: RADIUS.input },
  picker: {
    flex: 1,
    minWidth: 0,
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: ROW_GAP,
  },
  picture: { width: 48, height: 48, borderRadius: 12 },
  words: { flex: 1, minWidth: 0, gap: 2 },
});

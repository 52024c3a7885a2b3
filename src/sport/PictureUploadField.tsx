import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { thumb } from '../core/text/thumb';
import { showToast } from '../core/toast';
import { storeMedia } from '../data/kit/storeMedia';
import { type PictureKind, pickPicture } from '../shell/pictures/pickPicture';
import { RADIUS, ROW_GAP, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Icon, type LineIconName } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import type { FormUploads } from './useFormUploads';

interface PictureUploadFieldProps {
  /** Name of the picture, e.g. "Logo". */
  name: string;
  label: string;
  shape: Exclude<PictureKind, 'gallery'>;
  /** Shown without a picture. */
  icon: LineIconName;
  hint: string;
  url: string | null;
  onChange: (url: string | null) => void;
  /** Uploads of the form, which must finish before it is saved. */
  uploads: FormUploads;
}

/** Field to pick, crop and upload a picture. */
export function PictureUploadField({
  name,
  label,
  shape,
  icon,
  hint,
  url,
  onChange,
  uploads,
}: PictureUploadFieldProps) {
  const colors = useColors();
  const [isUploading, setUploading] = useState(false);

  const pickFile = async () => {
    const media = await pickPicture(shape);
    if (!media) return;
    setUploading(true);
    await uploads.add(async (signal) => {
      const storedUrl = await storeMedia('logo', media, { signal }).catch(() => null);
      if (signal.aborted) return false;
      if (storedUrl) onChange(storedUrl);
      else showToast(`${name} upload failed — you can add it later.`, 'error');
      return !!storedUrl;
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
      <View style={[styles.row, { backgroundColor: colors.fill, borderColor: colors.line }]}>
        <PressableScale
          accessibilityLabel={title}
          accessibilityHint={hint}
          disabled={isUploading}
          onPress={() => void pickFile()}
          style={styles.picker}
        >
          <SmartImage source={url && thumb.avatarLg(url)} fallbackIcon={icon} style={styles.picture} />
          <View style={styles.words}>
            <Text variant="row">{title}</Text>
            <Text variant="caption">{hint}</Text>
          </View>
          {isUploading ? (
            <ActivityIndicator size={20} color={colors.primaryInk} />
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

import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { tell } from '../core/tell';
import { thumb } from '../core/text/thumb';
import { storeMedia } from '../data/kit/storeMedia';
import { type PictureKind, pickPicture } from '../shell/pictures/pickPicture';
import { RADIUS, ROW_GAP, useRoles } from '../theme';
import { Icon, type LineIcon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface PictureFieldProps {
  /** What it is: "Logo". */
  name: string;
  label: string;
  shape: Exclude<PictureKind, 'gallery'>;
  /** Stands there until there is a picture. */
  icon: LineIcon;
  hint: string;
  url: string | null;
  onChange: (url: string) => void;
}

/** A picture that a form holds: chosen, cut and uploaded by one tap. */
export function PictureField({ name, label, shape, icon, hint, url, onChange }: PictureFieldProps) {
  const roles = useRoles();
  const [isUploading, setUploading] = useState(false);

  const pick = async () => {
    const media = await pickPicture(shape);
    if (!media) return;
    setUploading(true);
    try {
      onChange(await storeMedia('logo', media));
    } catch {
      tell(`${name} upload failed — you can add it later.`, 'error');
    }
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
      <PressableScale
        accessibilityLabel={title}
        accessibilityHint={hint}
        disabled={isUploading}
        onPress={() => void pick()}
        style={[styles.row, { backgroundColor: roles.fill, borderColor: roles.line }]}
      >
        <SmartImage source={url && thumb.avatarLg(url)} fallbackIcon={icon} style={styles.picture} />
        <View style={styles.words}>
          <Text variant="row">{title}</Text>
          <Text variant="caption">{hint}</Text>
        </View>
        {isUploading ? (
          <ActivityIndicator size={20} color={roles.primaryInk} />
        ) : (
          <Icon
            name={url ? 'check-circle' : 'upload'}
            size={20}
            color={url ? roles.ink(roles.success) : 'primaryInk'}
          />
        )}
      </PressableScale>
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: 6 },
  row: {
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: ROW_GAP,
    borderWidth: 1,
    borderRadius: RADIUS.input,
  },
  picture: { width: 48, height: 48, borderRadius: 12 },
  words: { flex: 1, minWidth: 0, gap: 2 },
});

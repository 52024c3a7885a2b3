// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { MediaSave } from '../../device/files/mediaSave';
import { LIST_TEXT_GROWTH, SIGNAL, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { MediaLikes } from './mediaLikes';

const CHECK_MS = 2000;

interface MediaControlsProps {
  url: string;
  isVideo: boolean;
  /** In the picture's corner side by side or one above the other, or in a line of the parent's. */
  place: 'corner' | 'column' | 'line';
  /** On the page's or card's own surface, not on a picture. */
  isOnSurface?: boolean;
  like?: MediaLikes[string];
  onLike: () => void;
}

/** What one can do with the picture in view. */
export function MediaControls({
  url,
  isVideo,
  place,
  isOnSurface = false,
  like,
  onLike,
}: MediaControlsProps) {
  const roles = useRoles();
  const ink = isOnSurface ? roles.muted : '#ffffff';
  const count = like?.count ?? 0;
  const isInLine = place === 'line';
  const disc = isInLine ? styles.bare : [styles.disc, { backgroundColor: roles.scrimSoft }];
  const size = isInLine ? 20 : 16;
  return (
    // A video has its sound switch in the corner.
    <View
      style={
        isInLine
          ? styles.line
          : [styles.row, place === 'column' && styles.column, isVideo && styles.besideSound]
      }
    >
      <PressableScale
        accessibilityLabel={like?.mine ? 'Unlike this image' : 'Like this image'}
        aria-pressed={!!like?.mine}
        hitSlop={8}
        onPress={onLike}
        style={isInLine ? styles.target : styles.touch}
      >
        <View style={[disc, count > 0 && !isInLine && styles.counted]}>
          <Icon
            material
            name={like?.mine ? 'heart' : 'heart-outline'}
            size={size}
            color={like?.mine ? SIGNAL.danger : ink}
          />
          {count > 0 && (
            <Text variant="label" color={ink} maxFontSizeMultiplier={LIST_TEXT_GROWTH} style={styles.count}>
              {count}
            </Text>
          )}
        </View>
      </PressableScale>
      {!isVideo && <Download url={url} disc={disc} isInLine={isInLine} ink={ink} />}
    </View>
  );
}

interface DownloadProps {
  url: string;
  disc: object;
  isInLine: boolean;
  ink: string;
}

function Download({ url, disc, isInLine, ink }: DownloadProps) {
  const [state, setState] = useState<'ready' | 'busy' | 'saved'>('ready');
  useEffect(() => {
    if (state !== 'saved') return;
    const timer = setTimeout(() => setState('ready'), CHECK_MS);
    return () => clearTimeout(timer);
  }, [state]);

  const save = async () => {
    setState('busy');
    const result = await MediaSave.saveImage(url);
    setState(result.success ? 'saved' : 'ready');
    if (result.success) return;
    const isRefused = result.error === 'Permission denied';
    tell(isRefused ? 'Allow photo access in Settings' : 'The picture could not be saved', 'error');
  };

  return (
    <PressableScale
      accessibilityLabel="Download image"
      disabled={state === 'busy'}
      hitSlop={8}
      onPress={() => void save()}
      style={isInLine ? styles.target : styles.touch}
    >
      <View style={disc}>
        <Icon
          name={state === 'saved' ? 'check' : 'download'}
          size={isInLine ? 18 : 15}
          color={state === 'saved' ? SIGNAL.success : ink}
        />
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { position: 'absolute', right: 2, bottom: 2, flexDirection: 'row' },
  column: { flexDirection: 'column', alignItems: 'flex-end' },
  besideSound: { right: 43 },
  line: { flexDirection: 'row' },
  target: { minWidth: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  bare: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  touch: { padding: 6, borderRadius: 22 },
  disc: {
    minWidth: 32,
    height: 32,
    borderRadius: 16,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
  },
  counted: { paddingHorizontal: 10 },
  count: { fontWeight: '800', letterSpacing: 0 },
});

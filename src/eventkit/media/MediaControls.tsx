// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import { MediaSave } from '../../device/files/mediaSave';
import { MAX_LIST_FONT_SCALE, SIGNAL_COLORS, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { MediaLikes } from './mediaLikes';

const SAVED_ICON_MS = 2000;

interface MediaControlsProps {
  url: string;
  isVideo: boolean;
  /** Position on the picture: side by side in a corner, stacked, or in a row of the parent. */
  position: 'corner' | 'column' | 'line';
  /** True if the buttons are on the page or card instead of a picture. */
  isOnSurface?: boolean;
  like?: MediaLikes[string];
  onLike: () => void;
}

/** Shows the like and download buttons for the current picture. */
export function MediaControls({
  url,
  isVideo,
  position,
  isOnSurface = false,
  like,
  onLike,
}: MediaControlsProps) {
  const colors = useColors();
  const ink = isOnSurface ? colors.muted : '#ffffff';
  const count = like?.count ?? 0;
  const isInline = position === 'line';
  const buttonStyle = isInline ? styles.bare : [styles.disc, { backgroundColor: colors.scrimSoft }];
  const size = isInline ? 20 : 16;
  return (
    // Leave space for the mute button of a video.
    <View
      style={
        isInline
          ? styles.line
          : [styles.row, position === 'column' && styles.column, isVideo && styles.besideSound]
      }
    >
      <PressableScale
        accessibilityLabel={like?.mine ? 'Unlike this image' : 'Like this image'}
        aria-pressed={!!like?.mine}
        hitSlop={8}
        onPress={onLike}
        style={isInline ? styles.target : styles.touch}
      >
        <View style={[buttonStyle, count > 0 && !isInline && styles.counted]}>
          <Icon
            material
            name={like?.mine ? 'heart' : 'heart-outline'}
            size={size}
            color={like?.mine ? SIGNAL_COLORS.danger : ink}
          />
          {count > 0 && (
            <Text
              variant="label"
              color={ink}
              maxFontSizeMultiplier={MAX_LIST_FONT_SCALE}
              style={styles.count}
            >
              {count}
            </Text>
          )}
        </View>
      </PressableScale>
      {!isVideo && <DownloadButton url={url} buttonStyle={buttonStyle} isInline={isInline} ink={ink} />}
    </View>
  );
}

interface DownloadButtonProps {
  url: string;
  buttonStyle: object;
  isInline: boolean;
  ink: string;
}

function DownloadButton({ url, buttonStyle, isInline, ink }: DownloadButtonProps) {
  const [state, setState] = useState<'ready' | 'busy' | 'saved'>('ready');
  useEffect(() => {
    if (state !== 'saved') return;
    const timer = setTimeout(() => setState('ready'), SAVED_ICON_MS);
    return () => clearTimeout(timer);
  }, [state]);

  const save = async () => {
    setState('busy');
    const result = await MediaSave.saveImage(url);
    setState(result.success ? 'saved' : 'ready');
    if (result.success) return;
    const isPermissionDenied = result.error === 'Permission denied';
    showToast(
      isPermissionDenied ? 'Allow photo access in Settings' : 'The picture could not be saved',
      'error',
    );
  };

  return (
    <PressableScale
      accessibilityLabel="Download image"
      disabled={state === 'busy'}
      hitSlop={8}
      onPress={() => void save()}
      style={isInline ? styles.target : styles.touch}
    >
      <View style={buttonStyle}>
        <Icon
          name={state === 'saved' ? 'check' : 'download'}
          size={isInline ? 18 : 15}
          color={state === 'saved' ? SIGNAL_COLORS.success : ink}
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

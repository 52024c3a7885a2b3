import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Sticker } from '../../data/reels/reelMetadata';
import type { PickedMedia } from '../../device/files/pickMedia';
import { RADIUS, SPACING } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { InlinePlayer } from '../../ui/media/InlinePlayer';
import { SmartImage } from '../../ui/media/SmartImage';
import { PictureLabel } from '../../ui/PictureLabel';
import { Text } from '../../ui/Text';
import { ReelAura } from '../ReelBackdrop';
import { ReelOverlay } from '../ReelOverlay';
import { isValidTrim, isVideo, type ReelForm } from './reelForm';

export type EditorTool = 'text' | 'sound' | 'aura';

const TOOL_OPTIONS: { key: EditorTool; label: string; icon: string }[] = [
  { key: 'text', label: 'Text', icon: 'type' },
  { key: 'sound', label: 'Sound', icon: 'music' },
  { key: 'aura', label: 'Aura', icon: 'sun' },
];

interface ReelPreviewProps {
  file: PickedMedia;
  form: ReelForm;
  height: number;
  /** First frame of a video, used as background. */
  firstFrame?: string;
  /** Includes the sticker that is being typed. */
  stickers: Sticker[];
  plays: boolean;
  tool: EditorTool | null;
  onTool: (tool: EditorTool) => void;
  onPosition: (position: number, duration: number) => void;
}

export function ReelPreview({
  file,
  form,
  height,
  firstFrame,
  stickers,
  plays,
  tool,
  onTool,
  onPosition,
}: ReelPreviewProps) {
  const [isPaused, setPaused] = useState(false);
  const width = Math.round((height * 9) / 16);
  const isVideoFile = isVideo(file);
  const backgroundUri = isVideoFile ? firstFrame : file.uri;
  return (
    <View style={[styles.stage, { height }]}>
      {!!backgroundUri && (
        <SmartImage
          source={backgroundUri}
          blurRadius={24}
          fallbackColor="#000000"
          style={[styles.whole, styles.dim]}
        />
      )}
      <ReelAura color={form.vibeColor} />
      <View style={[styles.reel, { width }]}>
        {isVideoFile ? (
          <InlinePlayer
            source={file.uri}
            playing={plays && !isPaused}
            muted
            loop
            fit="cover"
            clip={isValidTrim(form.trim) ? form.trim : undefined}
            onLoading={() => {}}
            onPosition={onPosition}
          />
        ) : (
          <SmartImage source={file.uri} accessibilityLabel="Your photo" style={styles.whole} />
        )}
        <ReelOverlay filter={form.filter} stickers={stickers} width={width} />
      </View>
      <PictureLabel
        icon={isVideoFile ? 'video' : 'image'}
        label={isVideoFile ? 'VIDEO' : 'PHOTO'}
        style={styles.kind}
      />
      {isVideoFile && (
        <IconButton
          kind="scrim"
          size={40}
          icon={isPaused ? 'play' : 'pause'}
          label={isPaused ? 'Play' : 'Pause'}
          onPress={() => setPaused(!isPaused)}
          style={styles.pause}
        />
      )}
      <View style={styles.tools}>
        {TOOL_OPTIONS.map(({ key, label, icon }) => (
          <View key={key} style={styles.tool}>
            <IconButton
              kind={tool === key ? 'solid' : 'scrim'}
              size={40}
              icon={icon}
              label={label}
              selected={tool === key}
              onPress={() => onTool(key)}
            />
            {height > MIN_HEIGHT_FOR_LABELS && (
              <Text variant="small" color="#ffffff" aria-hidden style={styles.word}>
                {label}
              </Text>
            )}
          </View>
        ))}
      </View>
    </View>
  );
}

const MIN_HEIGHT_FOR_LABELS = 200;

const styles = StyleSheet.create({
  stage: {
    marginHorizontal: SPACING.md,
    overflow: 'hidden',
    alignItems: 'center',
    borderRadius: RADIUS.glass,
    backgroundColor: '#000000',
  },
  whole: StyleSheet.absoluteFill as object,
  dim: { opacity: 0.55 },
  reel: { flex: 1, overflow: 'hidden', backgroundColor: '#000000' },
  kind: { position: 'absolute', top: 10, left: 10 },
  pause: { position: 'absolute', bottom: 10, left: 10 },
  tools: { position: 'absolute', top: 10, right: 10, bottom: 10, justifyContent: 'space-between' },
  tool: { alignItems: 'center', gap: SPACING.xs },
  word: { textShadowColor: '#000000', textShadowRadius: 4 },
});

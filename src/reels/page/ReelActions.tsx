import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { isVideoReel } from '../../data/reels/reelMetadata';
import type { Reel } from '../../data/reels/reelsRepository';
import { ROW_GAP } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Icon } from '../../ui/Icon';
import { audioState, useIsMuted } from '../../ui/media/audioState';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { ReelActionHandlers } from './reelActionHandlers';
import { useActivationCount } from './useActivationCount';

const LIKE_COLOR = '#ff4d5e';
const SPARK_COLORS = ['#ef4444', '#fca5a5', '#ffffff', '#fde047', '#f0abfc'];

interface ReelActionsProps {
  reel: Reel;
  /** Hides the labels on low pages. */
  isLow: boolean;
  actions: ReelActionHandlers;
}

export function ReelActions({ reel, isLow, actions }: ReelActionsProps) {
  const isMuted = useIsMuted();
  const likes = useActivationCount(reel._liked);
  const { _liked, _saved, like_count, comment_count } = reel;
  const labelFor = (text: string) => (isLow ? undefined : text);
  return (
    <View style={styles.column}>
      <ReelActionButton
        icon="heart"
        isOn={_liked}
        color={_liked ? LIKE_COLOR : undefined}
        label={`Like, ${like_count}`}
        text={shortCount(like_count)}
        onPress={() => actions.like(reel)}
      >
        <GlitterBurst trigger={likes} size={130} colors={SPARK_COLORS} />
      </ReelActionButton>
      <ReelActionButton
        icon="message-circle"
        label={`Comments, ${comment_count}`}
        text={shortCount(comment_count)}
        onPress={() => actions.openComments(reel)}
      />
      <ReelActionButton
        icon="bookmark"
        isOn={_saved}
        label="Save"
        text={labelFor(_saved ? 'Saved' : 'Save')}
        onPress={() => actions.save(reel)}
      />
      <ReelActionButton
        icon="send"
        label="Share"
        text={labelFor('Share')}
        onPress={() => actions.share(reel)}
      />
      {isVideoReel(reel) && (
        <ReelActionButton
          icon={isMuted ? 'volume-x' : 'volume-2'}
          label={isMuted ? 'Turn sound on' : 'Turn sound off'}
          onPress={() => audioState.setMuted(!isMuted)}
        />
      )}
    </View>
  );
}

interface ReelActionButtonProps {
  icon: string;
  /** Undefined for actions that aren't toggles. */
  isOn?: boolean;
  color?: string;
  label: string;
  text?: string;
  onPress: () => void;
  children?: ReactNode;
}

const ReelActionButton = ({
  icon,
  isOn,
  color = '#ffffff',
  label,
  text,
  onPress,
  children,
}: ReelActionButtonProps) => (
  <PressableScale
    accessibilityLabel={label}
    aria-pressed={isOn}
    onPress={onPress}
    hitSlop={ROW_GAP / 2}
    style={styles.action}
  >
    {/* Filled icons mark active toggles; the default icon set has none. */}
    <Icon material={isOn} name={icon} size={28} color={color} style={styles.icon} />
    {text !== undefined && (
      <Text variant="small" color="#ffffff" maxFontSizeMultiplier={1.15} style={styles.words}>
        {text}
      </Text>
    )}
    {children}
  </PressableScale>
);

const styles = StyleSheet.create({
  column: { width: 56, gap: ROW_GAP, alignItems: 'center', pointerEvents: 'box-none' },
  action: { width: 56, minHeight: 32, alignItems: 'center', justifyContent: 'center' },
  icon: {
    textShadowColor: 'rgba(0,0,0,0.5)',
    textShadowRadius: 6,
    textShadowOffset: { width: 0, height: 1 },
  },
  words: {
    fontWeight: '700',
    textShadowColor: 'rgba(0,0,0,0.6)',
    textShadowRadius: 4,
    textShadowOffset: { width: 0, height: 1 },
  },
});

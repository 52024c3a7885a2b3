import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { isVideoReel } from '../../data/reels/look';
import type { Reel } from '../../data/reels/reelsRepository';
import { ROW_GAP } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Icon } from '../../ui/Icon';
import { audioState, useMuted } from '../../ui/media/audioState';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { ReelDeeds } from './deeds';
import { useTurnedOn } from './useTurnedOn';

const HEART = '#ff4d5e';
const SPARKS = ['#ef4444', '#fca5a5', '#ffffff', '#fde047', '#f0abfc'];

interface ReelActionsProps {
  reel: Reel;
  /** Low pages have no room for words. */
  isLow: boolean;
  deeds: ReelDeeds;
}

/** What one does with a reel, in a column. */
export function ReelActions({ reel, isLow, deeds }: ReelActionsProps) {
  const isMuted = useMuted();
  const likes = useTurnedOn(reel._liked);
  const { _liked, _saved, like_count, comment_count } = reel;
  const words = (text: string) => (isLow ? undefined : text);
  return (
    <View style={styles.column}>
      <Action
        icon="heart"
        isOn={_liked}
        color={_liked ? HEART : undefined}
        label={`Like, ${like_count}`}
        words={shortCount(like_count)}
        onPress={() => deeds.like(reel)}
      >
        <GlitterBurst trigger={likes} size={130} colors={SPARKS} />
      </Action>
      <Action
        icon="message-circle"
        label={`Comments, ${comment_count}`}
        words={shortCount(comment_count)}
        onPress={() => deeds.openComments(reel)}
      />
      <Action
        icon="bookmark"
        isOn={_saved}
        label="Save"
        words={words(_saved ? 'Saved' : 'Save')}
        onPress={() => deeds.save(reel)}
      />
      <Action icon="send" label="Share" words={words('Share')} onPress={() => deeds.share(reel)} />
      {isVideoReel(reel) && (
        <Action
          icon={isMuted ? 'volume-x' : 'volume-2'}
          label={isMuted ? 'Turn sound on' : 'Turn sound off'}
          onPress={() => audioState.setMuted(!isMuted)}
        />
      )}
    </View>
  );
}

interface ActionProps {
  icon: string;
  /** Missing where it switches nothing. */
  isOn?: boolean;
  color?: string;
  label: string;
  words?: string;
  onPress: () => void;
  children?: ReactNode;
}

const Action = ({ icon, isOn, color = '#ffffff', label, words, onPress, children }: ActionProps) => (
  <PressableScale
    accessibilityLabel={label}
    aria-pressed={isOn}
    onPress={onPress}
    hitSlop={ROW_GAP / 2}
    style={styles.action}
  >
    {/* Filled means mine: the line set has no filled ones. */}
    <Icon material={isOn} name={icon} size={28} color={color} style={styles.icon} />
    {words !== undefined && (
      <Text variant="small" color="#ffffff" maxFontSizeMultiplier={1.15} style={styles.words}>
        {words}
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

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isVideoReel } from '../../data/reels/reelMetadata';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import type { Reel } from '../../data/reels/reelsRepository';
import { HeartBurst } from '../../eventkit/media/HeartBurst';
import { GUTTER } from '../../theme';
import { gradient } from '../../ui/gradient';
import { useIsMuted } from '../../ui/media/audioState';
import type { MediaPlayer } from '../../ui/media/player';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { ReelActions } from './ReelActions';
import { ReelMedia } from './ReelMedia';
import { ReelText } from './ReelText';
import type { ReelActionHandlers } from './reelActionHandlers';
import { TapFeedback } from './TapFeedback';
import { useActivationCount } from './useActivationCount';
import { useSingleOrDoubleTap } from './useSingleOrDoubleTap';
import { VideoProgressBar } from './VideoProgressBar';

const SHADE_GRADIENT = gradient(
  'linear-gradient(180deg, rgba(0,0,0,0.45), rgba(0,0,0,0) 16%, rgba(0,0,0,0) 50%, rgba(0,0,0,0.92))',
);
const ACTIONS_WIDTH = 82;
/** Below this height, labels would push the top action off the page. */
const MIN_HEIGHT_FOR_LABELS = 520;

export interface ReelItemProps {
  reel: Reel;
  player: MediaPlayer | undefined;
  preferences: ReelsPlayerState;
  size: { width: number; height: number };
  userId: string | null;
  /** The reel is visible. */
  isActive: boolean;
  /** Nothing covers the screen, so the reel may play. */
  isFree: boolean;
  isPaused: boolean;
  onPause: () => void;
  loads: boolean;
  buffersFully: boolean;
  onBuffered: () => void;
  onEnd: () => void;
  /** Wide layout: the actions are beside the reel. */
  isStage: boolean;
  actions: ReelActionHandlers;
}

export function ReelItem({
  reel,
  player,
  preferences,
  size,
  userId,
  isActive,
  isFree,
  isPaused,
  onPause,
  isStage,
  actions,
  ...media
}: ReelItemProps) {
  const reducedMotion = useReducedMotion();
  const likes = useActivationCount(reel._liked);
  /** Number of double taps on a reel that is already liked; each replays the animation. */
  const [repeatedLikes, setRepeatedLikes] = useState(0);
  const hearts = likes + repeatedLikes;
  const [heartsSeen, setHeartsSeen] = useState(0);
  const isVideo = isVideoReel(reel);
  const tap = useSingleOrDoubleTap(isVideo ? onPause : () => {}, () =>
    reel._liked ? setRepeatedLikes(repeatedLikes + 1) : actions.like(reel),
  );
  const flash = useTapFeedback(isActive, isPaused);

  return (
    <View role="article" aria-label={`Reel by ${reel.profiles?.username ?? 'Raroz'}`} style={styles.page}>
      <ReelMedia
        {...{ reel, player, preferences, isActive }}
        {...media}
        size={size}
        plays={isActive && isFree && !isPaused}
        onTap={tap}
      />
      {!!flash && <TapFeedback key={flash} icon={flash.split(' ')[0]} />}
      {hearts > heartsSeen && !reducedMotion && (
        <HeartBurst key={hearts} size={90} onComplete={() => setHeartsSeen(hearts)} />
      )}
      {!preferences.cleanView && (
        <>
          <View style={[styles.shade, SHADE_GRADIENT]} />
          <View style={[styles.text, isStage && styles.whole]}>
            <ReelText {...{ reel, userId, actions }} captionScale={preferences.captionScale} />
          </View>
          {!isStage && (
            <View style={styles.actions}>
              <ReelActions {...{ reel, actions }} isLow={size.height < MIN_HEIGHT_FOR_LABELS} />
            </View>
          )}
          {isVideo && isActive && player && (
            <View style={styles.progress}>
              <VideoProgressBar player={player} />
            </View>
          )}
        </>
      )}
    </View>
  );
}

/**
 * Returns the icon for the last tap, and a counter that restarts the animation. Taps toggle the reel's
 * playback or the app's sound.
 */
function useTapFeedback(isActive: boolean, isPaused: boolean) {
  const isMuted = useIsMuted();
  const [previous, setPrevious] = useState({ isPaused, isMuted, count: 0, icon: '' });
  if (previous.isPaused !== isPaused || previous.isMuted !== isMuted) {
    const icon =
      previous.isPaused !== isPaused ? (isPaused ? 'pause' : 'play') : isMuted ? 'volume-x' : 'volume-2';
    setPrevious({ isPaused, isMuted, count: previous.count + 1, icon: isActive ? icon : '' });
  }
  return previous.icon && `${previous.icon} ${previous.count}`;
}

const styles = StyleSheet.create({
  page: { flex: 1, overflow: 'hidden', backgroundColor: '#000000' },
  shade: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  text: { position: 'absolute', left: GUTTER, right: ACTIONS_WIDTH, bottom: 30, pointerEvents: 'box-none' },
  whole: { right: GUTTER },
  actions: { position: 'absolute', right: 8, bottom: 44, pointerEvents: 'box-none' },
  progress: { position: 'absolute', left: GUTTER, right: GUTTER, bottom: 0 },
});

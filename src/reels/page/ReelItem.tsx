import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isVideoReel } from '../../data/reels/look';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import type { Reel } from '../../data/reels/reelsRepository';
import { HeartBurst } from '../../eventkit/media/HeartBurst';
import { GUTTER } from '../../theme';
import { gradient } from '../../ui/gradient';
import { useMuted } from '../../ui/media/audioState';
import type { Player } from '../../ui/media/player';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { ReelDeeds } from './deeds';
import { Flash } from './Flash';
import { ProgressLine } from './ProgressLine';
import { ReelActions } from './ReelActions';
import { ReelMedia } from './ReelMedia';
import { ReelText } from './ReelText';
import { useTaps } from './useTaps';
import { useTurnedOn } from './useTurnedOn';

const SHADE = gradient(
  'linear-gradient(180deg, rgba(0,0,0,0.45), rgba(0,0,0,0) 16%, rgba(0,0,0,0) 50%, rgba(0,0,0,0.92))',
);
/** The column of actions and the air beside it. */
const ASIDE = 82;
/** With less, words under the actions would push the uppermost out of the page. */
const LOW = 520;

export interface ReelItemProps {
  reel: Reel;
  player: Player | undefined;
  preferences: ReelsPlayerState;
  size: { width: number; height: number };
  userId: string | null;
  /** In view. */
  isActive: boolean;
  /** The screen may play: nothing lies over it. */
  isFree: boolean;
  isPaused: boolean;
  onPause: () => void;
  loads: boolean;
  ahead: boolean;
  onEnough: () => void;
  onEnd: () => void;
  /** The actions stand beside it. */
  isStage: boolean;
  deeds: ReelDeeds;
}

/** One reel over the whole page. */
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
  deeds,
  ...media
}: ReelItemProps) {
  const still = useReducedMotion();
  const likes = useTurnedOn(reel._liked);
  /** Double taps on what is liked already. */
  const [again, setAgain] = useState(0);
  const hearts = likes + again;
  const [heartsSeen, setHeartsSeen] = useState(0);
  const isVideo = isVideoReel(reel);
  const tap = useTaps(isVideo ? onPause : () => {}, () =>
    reel._liked ? setAgain(again + 1) : deeds.like(reel),
  );
  const flash = useFlash(isActive, isPaused);

  return (
    <View role="article" aria-label={`Reel by ${reel.profiles?.username ?? 'Raroz'}`} style={styles.page}>
      <ReelMedia
        {...{ reel, player, preferences, isActive }}
        {...media}
        size={size}
        plays={isActive && isFree && !isPaused}
        onTap={tap}
      />
      {!!flash && <Flash key={flash} icon={flash.split(' ')[0]} />}
      {hearts > heartsSeen && !still && (
        <HeartBurst key={hearts} size={90} onComplete={() => setHeartsSeen(hearts)} />
      )}
      {!preferences.cleanView && (
        <>
          <View style={[styles.shade, SHADE]} />
          <View style={[styles.text, isStage && styles.whole]}>
            <ReelText {...{ reel, userId, deeds }} captionScale={preferences.captionScale} />
          </View>
          {!isStage && (
            <View style={styles.actions}>
              <ReelActions {...{ reel, deeds }} isLow={size.height < LOW} />
            </View>
          )}
          {isVideo && isActive && player && (
            <View style={styles.progress}>
              <ProgressLine player={player} />
            </View>
          )}
        </>
      )}
    </View>
  );
}

/** What a tap did, as an icon and a number that makes each a new one: the reel's pause, or the app's sound. */
function useFlash(isActive: boolean, isPaused: boolean) {
  const isMuted = useMuted();
  const [seen, setSeen] = useState({ isPaused, isMuted, count: 0, icon: '' });
  if (seen.isPaused !== isPaused || seen.isMuted !== isMuted) {
    const icon =
      seen.isPaused !== isPaused ? (isPaused ? 'pause' : 'play') : isMuted ? 'volume-x' : 'volume-2';
    setSeen({ isPaused, isMuted, count: seen.count + 1, icon: isActive ? icon : '' });
  }
  return seen.icon && `${seen.icon} ${seen.count}`;
}

const styles = StyleSheet.create({
  page: { flex: 1, overflow: 'hidden', backgroundColor: '#000000' },
  shade: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  text: { position: 'absolute', left: GUTTER, right: ASIDE, bottom: 30, pointerEvents: 'box-none' },
  whole: { right: GUTTER },
  actions: { position: 'absolute', right: 8, bottom: 44, pointerEvents: 'box-none' },
  progress: { position: 'absolute', left: GUTTER, right: GUTTER, bottom: 0 },
});

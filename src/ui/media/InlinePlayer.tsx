import { useEffect, useEffectEvent } from 'react';
import { useAppInFront } from '../useAppInFront';
import { audioState, useMuted } from './audioState';
import {
  type Player,
  type PlayerEvent,
  type PlayerSettings,
  PlayerSurface,
  type SurfaceProps,
} from './player';
import { usePlayer } from './usePlayers';
import { watchEnd } from './watchEnd';
import { useTurn } from './whoPlays';

export interface InlinePlayerProps
  extends Pick<SurfaceProps, 'fit'>,
    Pick<PlayerSettings, 'ahead' | 'behind' | 'about'> {
  source: string;
  /** Plays while true, unless something else has started since (see `whoPlays`). */
  playing: boolean;
  /** Without it the app's one mute switch decides, which also says so where a browser refuses sound. */
  muted?: boolean;
  loop: boolean;
  speed?: number;
  /** In seconds: from its end it goes back to its start, or ends there. One that starts after its end bounds nothing. */
  part?: { start: number; end: number };
  /** With the player's own. */
  controls?: boolean;
  /** Moves in silence beside others, and stops none of them. */
  isDecoration?: boolean;
  /** One that is handed on from page to page; who has it may seek. */
  player?: Player;
  onLoading: (loading: boolean) => void;
  /** Told a few times a second, in seconds. */
  onPosition?: (position: number, duration: number) => void;
  /** Of one that does not loop. */
  onEnd?: () => void;
  onError?: () => void;
}

/** A bare video that fills its parent. */
export function InlinePlayer({ player: given, ...props }: InlinePlayerProps) {
  const own = usePlayer(given ? null : 0);
  const player = given ?? own;
  return player && <Playback player={player} {...props} />;
}

function Playback({
  player,
  source,
  playing,
  muted,
  loop,
  speed = 1,
  part,
  fit,
  controls = false,
  isDecoration = false,
  ahead,
  behind,
  about,
  ...on
}: InlinePlayerProps & { player: Player }) {
  const hasTurn = useTurn(playing && !isDecoration);
  // Phones stop it when another app comes to the front, and don't go on by themselves.
  const isSeen = useAppInFront() || controls || behind;
  const plays = isSeen && (isDecoration ? playing : hasTurn);
  const isSwitchedOff = useMuted();
  const isMuted = isDecoration || (muted ?? isSwitchedOff);
  const { start, end } = part && part.start < part.end ? part : { start: 0, end: 0 };

  const finish = useEffectEvent(() => {
    if (loop) {
      player.seek(start);
      player.play();
    } else {
      player.pause();
      on.onEnd?.();
    }
  });
  /** The first pass, too, leaves out what was trimmed off the start. */
  const skipToStart = () => {
    if (start && player.position < start) player.seek(start);
  };
  const onEvent = useEffectEvent((event: PlayerEvent) => {
    if (event === 'ready') skipToStart();
    if (event === 'loading' || event === 'ready') on.onLoading(event === 'loading');
    if (event === 'moved' && player.duration > 0) on.onPosition?.(player.position, player.duration);
    if (event === 'ended') finish();
    if (event === 'failed') on.onError?.();
    if (event === 'sound' && player.isSilenced && muted === undefined) audioState.setMuted(true);
  });

  // A file that runs again from its beginning does so without a gap.
  const isWhole = loop && !start;
  const { title, artist } = about ?? {};
  useEffect(() => {
    const names = title === undefined || artist === undefined ? undefined : { title, artist };
    player.set({ muted: isMuted, speed, loop: isWhole, ahead, behind, about: names });
  }, [player, isMuted, speed, isWhole, ahead, behind, title, artist]);

  const onShown = useEffectEvent(() => {
    if (!player.isLoading) skipToStart();
    on.onLoading(player.isLoading);
  });
  useEffect(() => {
    const endListening = player.listen((event) => onEvent(event));
    player.show(source);
    onShown();
    return endListening;
  }, [player, source]);
  useEffect(() => {
    if (!plays) return;
    // One that could not be loaded while it waited.
    player.show(source);
    player.play();
    return () => player.pause();
  }, [player, source, plays]);
  useEffect(() => {
    if (end) return watchEnd(player, end, () => finish());
  }, [player, source, end]);

  return <PlayerSurface player={player} fit={fit} controls={controls} />;
}

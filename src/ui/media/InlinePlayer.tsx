import { useEffect, useEffectEvent } from 'react';
import { useIsAppActive } from '../useIsAppActive';
import { audioState, useIsMuted } from './audioState';
import { usePlaybackFocus } from './playbackFocus';
import {
  type Player,
  type PlayerEvent,
  type PlayerSettings,
  PlayerSurface,
  type PlayerSurfaceProps,
} from './player';
import { usePlayer } from './usePlayers';
import { watchPartEnd } from './watchPartEnd';

export interface InlinePlayerProps
  extends Pick<PlayerSurfaceProps, 'fit'>,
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
export function InlinePlayer({ player: sharedPlayer, ...props }: InlinePlayerProps) {
  const ownPlayer = usePlayer(sharedPlayer ? null : 0);
  const player = sharedPlayer ?? ownPlayer;
  return player && <PlayerPlayback player={player} {...props} />;
}

function PlayerPlayback({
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
  ...callbacks
}: InlinePlayerProps & { player: Player }) {
  const hasFocus = usePlaybackFocus(playing && !isDecoration);
  // Phones stop it when another app comes to the front, and don't go on by themselves.
  const canPlay = useIsAppActive() || controls || behind;
  const shouldPlay = canPlay && (isDecoration ? playing : hasFocus);
  const isAppMuted = useIsMuted();
  const isMuted = isDecoration || (muted ?? isAppMuted);
  const { start, end } = part && part.start < part.end ? part : { start: 0, end: 0 };

  const finish = useEffectEvent(() => {
    if (loop) {
      player.seek(start);
      player.play();
    } else {
      player.pause();
      callbacks.onEnd?.();
    }
  });
  /** The first pass, too, leaves out what was trimmed off the start. */
  const skipToStart = () => {
    if (start && player.position < start) player.seek(start);
  };
  const onEvent = useEffectEvent((event: PlayerEvent) => {
    if (event === 'ready') skipToStart();
    if (event === 'loading' || event === 'ready') callbacks.onLoading(event === 'loading');
    if (event === 'moved' && player.duration > 0) callbacks.onPosition?.(player.position, player.duration);
    if (event === 'ended') finish();
    if (event === 'failed') callbacks.onError?.();
    if (event === 'sound' && player.isSilenced && muted === undefined) audioState.setMuted(true);
  });

  // A file that runs again from its beginning does so without a gap.
  const isWhole = loop && !start;
  const { title, artist } = about ?? {};
  useEffect(() => {
    const nowPlaying = title === undefined || artist === undefined ? undefined : { title, artist };
    player.set({ muted: isMuted, speed, loop: isWhole, ahead, behind, about: nowPlaying });
  }, [player, isMuted, speed, isWhole, ahead, behind, title, artist]);

  const onShown = useEffectEvent(() => {
    if (!player.isLoading) skipToStart();
    callbacks.onLoading(player.isLoading);
  });
  useEffect(() => {
    const unsubscribe = player.listen((event) => onEvent(event));
    player.show(source);
    onShown();
    return unsubscribe;
  }, [player, source]);
  useEffect(() => {
    if (!shouldPlay) return;
    // One that could not be loaded while it waited.
    player.show(source);
    player.play();
    return () => player.pause();
  }, [player, source, shouldPlay]);
  useEffect(() => {
    if (end) return watchPartEnd(player, end, () => finish());
  }, [player, source, end]);

  return <PlayerSurface player={player} fit={fit} controls={controls} />;
}

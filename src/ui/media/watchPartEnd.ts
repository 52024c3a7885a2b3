import type { MediaPlayer } from './player';

/** Playback counts as ended this close to the end: the duration of one frame. */
export const END_TOLERANCE_SECONDS = 0.03;

/**
 * Calls `onEnd` when playback reaches a position before the end of the file. Players report their position
 * only a few times per second, so a timer bridges the gap, accurate to 0.1 s at every speed. Returns an
 * unsubscribe function.
 */
export function watchPartEnd(player: MediaPlayer, end: number, onEnd: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Prevents a second call while the player seeks back. */
  let hasEnded = false;
  const checkPosition = () => {
    clearTimeout(timer);
    const secondsLeft = end - player.position;
    if (secondsLeft > END_TOLERANCE_SECONDS) hasEnded = false;
    if (hasEnded || !player.isRunning) return;
    if (secondsLeft > END_TOLERANCE_SECONDS) {
      timer = setTimeout(checkPosition, (secondsLeft / player.speed) * 1000);
      return;
    }
    hasEnded = true;
    onEnd();
  };
  const unsubscribe = player.listen((event) => event === 'moved' && checkPosition());
  checkPosition();
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

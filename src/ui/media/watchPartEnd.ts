import type { Player } from './player';

/** Nearer than this is there: a thirtieth of a second is one picture. */
const END_TOLERANCE_SECONDS = 0.03;

/**
 * Tells when a player comes to a place before the file's end. Players say where they are a few times a second only, so a
 * clock runs in between: it holds to a tenth of a second at every speed. Answers its own end.
 */
export function watchPartEnd(player: Player, end: number, onEnd: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Told once: a jump back takes its time. */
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

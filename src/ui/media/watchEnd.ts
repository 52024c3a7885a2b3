import type { Player } from './player';

/** Nearer than this is there: a thirtieth of a second is one picture. */
const CLOSE_SECONDS = 0.03;

/**
 * Tells when a player comes to a place before the file's end. Players say where they are a few times a second only, so a
 * clock runs in between: it holds to a tenth of a second at every speed. Answers its own end.
 */
export function watchEnd(player: Player, end: number, onEnd: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Told once: a jump back takes its time. */
  let isTold = false;
  const look = () => {
    clearTimeout(timer);
    const left = end - player.position;
    if (left > CLOSE_SECONDS) isTold = false;
    if (isTold || !player.isRunning) return;
    if (left > CLOSE_SECONDS) {
      timer = setTimeout(look, (left / player.speed) * 1000);
      return;
    }
    isTold = true;
    onEnd();
  };
  const endListening = player.listen((event) => event === 'moved' && look());
  look();
  return () => {
    clearTimeout(timer);
    endListening();
  };
}

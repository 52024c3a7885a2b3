import type { Reading } from './motion';

const GRAVITY = 9.80665;

/** Reads the accelerometer ten times a second, where the browser has one; answers the end of it. */
export function listenToMotion(onReading: (reading: Reading) => void) {
  let last = 0;
  const read = ({ accelerationIncludingGravity: pull, timeStamp }: DeviceMotionEvent) => {
    if (pull?.x == null || timeStamp - last < 100) return;
    last = timeStamp;
    onReading({ x: pull.x / GRAVITY, y: (pull.y ?? 0) / GRAVITY, z: (pull.z ?? 0) / GRAVITY });
  };
  window.addEventListener('devicemotion', read);
  return () => window.removeEventListener('devicemotion', read);
}

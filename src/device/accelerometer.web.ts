import type { AccelerometerReading } from './accelerometer';

const GRAVITY = 9.80665;

/**
 * Reads the accelerometer up to ten times a second, if the browser supports it. Returns an unsubscribe
 * function.
 */
export function watchAccelerometer(onReading: (reading: AccelerometerReading) => void) {
  let lastReadAt = 0;
  const onMotion = ({ accelerationIncludingGravity: acceleration, timeStamp }: DeviceMotionEvent) => {
    if (acceleration?.x == null || timeStamp - lastReadAt < 100) return;
    lastReadAt = timeStamp;
    onReading({
      x: acceleration.x / GRAVITY,
      y: (acceleration.y ?? 0) / GRAVITY,
      z: (acceleration.z ?? 0) / GRAVITY,
    });
  };
  window.addEventListener('devicemotion', onMotion);
  return () => window.removeEventListener('devicemotion', onMotion);
}

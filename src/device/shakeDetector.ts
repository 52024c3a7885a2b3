/*
 * Compares successive accelerometer readings and reports a large jump as a shake. One watcher
 * exists at a time, held in module state, so a new `start` ends the one before.
 */
import { type AccelerometerReading, watchAccelerometer } from './accelerometer';

/** Minimum change between two readings that counts as a shake. */
const SHAKE_THRESHOLD_G = 1.8;

let unsubscribe: (() => void) | null = null;
let previousReading: AccelerometerReading = { x: 0, y: 0, z: 0 };

export const ShakeDetector = {
  start(onShake: () => void, cooldownMs = 3000) {
    ShakeDetector.stop();
    let lastShake = 0;
    unsubscribe = watchAccelerometer((reading) => {
      const now = Date.now();
      // With 3000 ms, a shake at 10000 silences readings until 13000.
      if (now - lastShake < cooldownMs) return;
      const distance = Math.hypot(
        reading.x - previousReading.x,
        reading.y - previousReading.y,
        reading.z - previousReading.z,
      );
      previousReading = reading;
      // A phone at rest measures about 1 g, so even the first comparison with zero stays below the
      // threshold.
      if (distance <= SHAKE_THRESHOLD_G) return;
      lastShake = now;
      onShake();
    });
  },

  stop() {
    unsubscribe?.();
    unsubscribe = null;
  },
};

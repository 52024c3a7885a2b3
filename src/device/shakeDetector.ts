import { listenToMotion, type Reading } from './motion';

/** How far two readings lie apart when the phone is shaken, in g. */
const SHAKE = 1.8;

let stopListening: (() => void) | null = null;
let reference: Reading = { x: 0, y: 0, z: 0 };

export const ShakeDetector = {
  start(onShake: () => void, cooldownMs = 3000) {
    ShakeDetector.stop();
    let lastShake = 0;
    stopListening = listenToMotion((reading) => {
      const now = Date.now();
      if (now - lastShake < cooldownMs) return;
      const distance = Math.hypot(reading.x - reference.x, reading.y - reference.y, reading.z - reference.z);
      reference = reading;
      if (distance <= SHAKE) return;
      lastShake = now;
      onShake();
    });
  },

  stop() {
    stopListening?.();
    stopListening = null;
  },
};

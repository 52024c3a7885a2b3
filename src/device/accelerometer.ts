import { Accelerometer } from 'expo-sensors';

/** Acceleration in g on each axis. */
export interface AccelerometerReading {
  x: number;
  y: number;
  z: number;
}

/** Reads the accelerometer ten times a second. Returns an unsubscribe function. */
export function watchAccelerometer(onReading: (reading: AccelerometerReading) => void) {
  Accelerometer.setUpdateInterval(100);
  const subscription = Accelerometer.addListener(onReading);
  return () => subscription.remove();
}

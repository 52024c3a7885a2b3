import { isPermitted } from '../permission';

/** Time to hold the phone right, before the camera opens. */
export const COUNTDOWN_SECONDS = 3;

export const canRecord = () => true;

/** Whether the person lets the app use the camera; asks them. */
export async function mayRecord(): Promise<boolean> {
  const { getCameraPermissionsAsync, requestCameraPermissionsAsync } = await import('expo-image-picker');
  return isPermitted(getCameraPermissionsAsync, requestCameraPermissionsAsync);
}

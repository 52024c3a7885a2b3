import { ensurePermission } from '../permission';

/** Gives the user time to hold the phone in position before the camera opens. */
export const RECORDING_COUNTDOWN_SECONDS = 3;

export const canRecordVideo = () => true;

/** Requests camera access if necessary and returns whether it is granted. */
export async function requestCameraAccess(): Promise<boolean> {
  const { getCameraPermissionsAsync, requestCameraPermissionsAsync } = await import('expo-image-picker');
  return ensurePermission(getCameraPermissionsAsync, requestCameraPermissionsAsync);
}

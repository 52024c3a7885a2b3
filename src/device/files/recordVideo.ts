import { ensurePermission } from '../permission';

/** Time to hold the phone right, before the camera opens. */
export const RECORDING_COUNTDOWN_SECONDS = 3;

export const canRecordVideo = () => true;

/** Whether the person lets the app use the camera; asks them. */
export async function requestCameraAccess(): Promise<boolean> {
  const { getCameraPermissionsAsync, requestCameraPermissionsAsync } = await import('expo-image-picker');
  return ensurePermission(getCameraPermissionsAsync, requestCameraPermissionsAsync);
}

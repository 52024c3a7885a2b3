import { outing } from './outing';

/** Time to hold the phone right, before the camera opens. */
export const COUNTDOWN_SECONDS = 3;

export const canRecord = () => true;

/** Whether the person lets the app use the camera; asks them. */
export async function mayRecord(): Promise<boolean> {
  const { requestCameraPermissionsAsync } = await import('expo-image-picker');
  return (await outing(requestCameraPermissionsAsync)).status === 'granted';
}

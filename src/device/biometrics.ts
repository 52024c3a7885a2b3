import { PLATFORM } from '../core/settings/platform';
import { storage } from '../core/store/storage';
import { withSystemUi } from './systemUi';

const LOCK_KEY = '@zuzez/app_lock_enabled';
const loadBiometrics = () => import('expo-local-authentication');

async function canAuthenticate() {
  const { getEnrolledLevelAsync, hasHardwareAsync, isEnrolledAsync, SecurityLevel } = await loadBiometrics();
  if (await hasHardwareAsync()) return isEnrolledAsync();
  // iOS: `hasHardwareAsync` is false if the user disabled Face ID for this app in Settings. The passcode
  // still protects it.
  return PLATFORM === 'ios' && (await getEnrolledLevelAsync()) > SecurityLevel.NONE;
}

const isAvailable = () => canAuthenticate().catch(() => false);

/** The app lock: requires the phone's biometrics or passcode to open the app. */
export const Biometric = {
  isAvailable,

  /** Returns the name of this device's biometric method, as users know it. */
  async label(): Promise<string> {
    try {
      const { AuthenticationType, supportedAuthenticationTypesAsync } = await loadBiometrics();
      const types = await supportedAuthenticationTypesAsync();
      if (types.includes(AuthenticationType.FACIAL_RECOGNITION)) return 'Face ID';
      if (types.includes(AuthenticationType.FINGERPRINT)) return 'Fingerprint';
    } catch {}
    return 'Biometrics';
  },

  /** Asks for the phone's biometrics or passcode. Returns true without a prompt if the phone has neither. */
  async authenticate(promptMessage = 'Unlock Dav Orozo'): Promise<boolean> {
    try {
      if (!(await canAuthenticate())) return true;
      const { authenticateAsync } = await loadBiometrics();
      const { success } = await withSystemUi(() =>
        authenticateAsync({
          promptMessage,
          fallbackLabel: 'Use passcode',
          disableDeviceFallback: false,
        }),
      );
      return success;
    } catch {
      return false;
    }
  },

  isLockEnabled: async () => (await storage.get(LOCK_KEY)) === '1',
  setLockEnabled: (on: boolean) => storage.set(LOCK_KEY, on ? '1' : '0'),

  async guard(promptMessage?: string): Promise<boolean> {
    return !(await Biometric.isLockEnabled()) || Biometric.authenticate(promptMessage);
  },
};

/** Confirms the identity of the phone's owner before sensitive content is shown. */
export const BiometricAuth = {
  isAvailable,

  async getSupportedTypes() {
    try {
      return await (await loadBiometrics()).supportedAuthenticationTypesAsync();
    } catch {
      return [];
    }
  },

  async authenticate(
    promptMessage = 'Confirm your identity to continue',
  ): Promise<{ success: boolean; error?: string }> {
    try {
      const { authenticateAsync } = await loadBiometrics();
      return await withSystemUi(() =>
        authenticateAsync({
          promptMessage,
          fallbackLabel: 'Use passcode',
          cancelLabel: 'Cancel',
          disableDeviceFallback: false,
        }),
      );
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },

  async gate(promptMessage?: string): Promise<boolean> {
    try {
      return !(await canAuthenticate()) || (await BiometricAuth.authenticate(promptMessage)).success;
    } catch {
      return false;
    }
  },
};

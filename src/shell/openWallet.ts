import { BiometricAuth } from '../device/biometrics';
import { RichHaptics } from '../device/haptics';
import { openScreen } from './screens';

const DOUBLE_TAP_MS = 1000;
let confirmingSince = 0;

/** Opens the wallet after a biometric check. */
export async function openWallet() {
  // iOS: a double tap would show a second prompt after the first.
  if (Date.now() - confirmingSince < DOUBLE_TAP_MS) return;
  confirmingSince = Date.now();
  const isOwner = await BiometricAuth.gate('Confirm your identity to open Wallet');
  confirmingSince = 0;
  if (!isOwner) return;
  void RichHaptics.tap();
  openScreen('wallet', {});
}

import { BiometricAuth } from '../device/biometrics';
import { RichHaptics } from '../device/haptics';
import { openScreen } from './screens';

const DOUBLE_TAP_MS = 1000;
let confirmingSince = 0;

/** Only the owner of the phone sees the money. */
export async function openWallet() {
  // An iPhone would ask once more after the first question.
  if (Date.now() - confirmingSince < DOUBLE_TAP_MS) return;
  confirmingSince = Date.now();
  const isOwner = await BiometricAuth.gate('Confirm your identity to open Wallet');
  confirmingSince = 0;
  if (!isOwner) return;
  void RichHaptics.tap();
  openScreen('wallet', {});
}

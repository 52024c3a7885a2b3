import { BiometricAuth } from '../device/biometrics';
import { RichHaptics } from '../device/haptics';
import { openDoor } from './doors';

const DOUBLE_TAP_MS = 1000;
let askedAt = 0;

/** Only the owner of the phone sees the money. */
export async function openWallet() {
  // An iPhone would ask once more after the first question.
  if (Date.now() - askedAt < DOUBLE_TAP_MS) return;
  askedAt = Date.now();
  const isOwner = await BiometricAuth.gate('Confirm your identity to open Wallet');
  askedAt = 0;
  if (!isOwner) return;
  void RichHaptics.tap();
  openDoor('wallet', {});
}

import { BiometricAuth } from '../device/biometrics';
import { RichHaptics } from '../device/haptics';
import { openDoor } from './doors';

/** Only the owner of the phone sees the money. */
export async function openWallet() {
  if (!(await BiometricAuth.gate('Confirm your identity to open Wallet'))) return;
  void RichHaptics.tap();
  openDoor('wallet', {});
}

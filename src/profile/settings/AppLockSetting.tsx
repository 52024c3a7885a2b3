/*
 * Lets the user turn the biometric app lock on or off where the device supports it. Mounting
 * starts a single read of availability, label and setting; until it ends, a blank caption holds
 * the place. Later changes update the local copy without reading again.
 */
import { useEffect, useState } from 'react';
import { showToast } from '../../core/toast';
import { Biometric } from '../../device/biometrics';
import { haptics } from '../../device/haptics';
import { Text } from '../../ui/Text';
import { ToggleRow } from '../../ui/ToggleRow';

interface AppLockState {
  label: string;
  on: boolean;
}

/** Switching the lock on or off requires authentication, as a thief would switch it off. */
export function AppLockSetting() {
  /** Null: no biometrics. Undefined: not checked yet. */
  const [lock, setLock] = useState<AppLockState | null>();
  useEffect(() => {
    let current = true;
    const readLock = async () => {
      const canLock = await Biometric.isAvailable();
      // Both answers are fetched side by side, but count only if the lock is available; otherwise
      // the state becomes null.
      const [label, on] = await Promise.all([Biometric.label(), Biometric.isLockEnabled()]);
      if (current) setLock(canLock ? { label, on } : null);
    };
    void readLock();
    return () => {
      current = false;
    };
  }, []);
  if (!lock)
    return (
      <Text variant="caption">
        {lock === null ? "Biometric app lock isn't available on this device." : ' '}
      </Text>
    );

  // Receives the wanted state, not the present one. Each failed step returns early, so the local
  // state, the haptic signal and the closing message follow only a change that was stored.
  const change = async (on: boolean) => {
    if (!(await Biometric.authenticate(`${on ? 'Enable' : 'Disable'} ${lock.label} app lock`)))
      return showToast('Authentication failed.', 'error');
    if (!(await Biometric.setLockEnabled(on)))
      return showToast('The app lock could not be changed. Try again.', 'error');
    setLock({ ...lock, on });
    haptics.success();
    showToast(on ? 'App lock enabled 🔒' : 'App lock disabled', on ? 'success' : 'info');
  };
  return (
    <ToggleRow
      title="App lock"
      caption={`Require ${lock.label} to open the app`}
      value={lock.on}
      onChange={change}
    />
  );
}

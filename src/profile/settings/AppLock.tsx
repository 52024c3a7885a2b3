/*
 * Shows a switch for the biometric app lock, or a caption where the device has none to offer. The
 * state is read once on mount and decides what is drawn. A change has to pass authentication and
 * then be stored before the switch moves.
 */
import { useEffect, useState } from 'react';
import { tell } from '../../core/tell';
import { Biometric } from '../../device/biometrics';
import { haptics } from '../../device/haptics';
import { Text } from '../../ui/Text';
import { ToggleRow } from '../../ui/ToggleRow';

interface Lock {
  label: string;
  on: boolean;
}

/** Whoever holds the phone is asked both ways: turning it off is what a thief would do. */
export function AppLock() {
  /** Null on a device without biometrics, undefined until that is known. */
  const [lock, setLock] = useState<Lock | null>();
  useEffect(() => {
    // Cleared on unmount, so answers that arrive afterwards no longer set the state.
    let current = true;
    const look = async () => {
      const canLock = await Biometric.isAvailable();
      const [label, on] = await Promise.all([Biometric.label(), Biometric.isLockEnabled()]);
      if (current) setLock(canLock ? { label, on } : null);
    };
    void look();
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

  const change = async (on: boolean) => {
    if (!(await Biometric.authenticate(`${on ? 'Enable' : 'Disable'} ${lock.label} app lock`)))
      return tell('Authentication failed.', 'error');
    // Stored only after authentication and shown only once stored, so a failure at either step
    // leaves lock.on as it was.
    if (!(await Biometric.setLockEnabled(on)))
      return tell('The app lock could not be changed. Try again.', 'error');
    setLock({ ...lock, on });
    haptics.success();
    tell(on ? 'App lock enabled 🔒' : 'App lock disabled', on ? 'success' : 'info');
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

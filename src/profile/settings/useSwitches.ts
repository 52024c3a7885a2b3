import { useEffect } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { useSteady } from '../../core/hooks/useSteady';
import { useUnsent } from '../../data/kit/outbox';
import { isMinor, profileAge } from '../../data/people/age';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useOwnRow } from '../page/useOwnRow';
import { ownSwitches, type SwitchColumn } from './ownSwitches';

/** Who sees what of the user. Each holds here at once, and comes back only when it was refused. */
export function useSwitches() {
  const { user, profile, updateProfile } = useAuth();
  const userId = user?.id;
  // Without a connection they stand as this device last saw them.
  const row = useOwnRow();
  const { hidden } = useIdentity();
  const isYoung = useNow((now) => isMinor(row, now));
  const isAgeMissing = useNow((now) => !!row && profileAge(row, now) === null);
  const [unsent] = useUnsent(ownSwitches, userId);
  const chosen = (column: SwitchColumn) => unsent?.choices.find((one) => one.column === column)?.isOn;
  const steady = useSteady({ updateProfile });
  useEffect(() => ownSwitches.storeWith(steady.updateProfile), [steady]);

  return {
    /** Also while the user is on the way out of sight. */
    disabled: !profile || hidden === 'going',
    /** Under 18, "Discoverable" can't be switched on. */
    isMinor: isYoung,
    /** While the age is unknown, too. */
    isAgeMissing,
    hasBirthday: !!row?.birth_date,
    isOn: (column: SwitchColumn) => hidden !== 'going' && !!row && (chosen(column) ?? row[column] ?? true),
    set: (column: SwitchColumn, isOn: boolean) => void (userId && ownSwitches.set(userId, column, isOn)),
  };
}

import { useEffect } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { useStableHandlers } from '../../core/hooks/useStableHandlers';
import { useUnsentEntries } from '../../data/kit/outbox';
import { isMinor, profileAge } from '../../data/people/age';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { privacySwitchOutbox, type SwitchColumn } from './privacySwitchOutbox';

/** Who sees what of the user. Each holds here at once, and comes back only when it was refused. */
export function usePrivacySwitches() {
  const { user, profile, updateProfile } = useAuth();
  const userId = user?.id;
  // Without a connection they stand as this device last saw them.
  const row = useOwnProfileRow();
  const { hidden } = useIdentity();
  const isYoung = useNow((now) => isMinor(row, now));
  const isAgeMissing = useNow((now) => !!row && profileAge(row, now) === null);
  const [unsent] = useUnsentEntries(privacySwitchOutbox, userId);
  const unsentValueOf = (column: SwitchColumn) =>
    unsent?.choices.find((choice) => choice.column === column)?.isOn;
  const stableHandlers = useStableHandlers({ updateProfile });
  useEffect(() => privacySwitchOutbox.storeWith(stableHandlers.updateProfile), [stableHandlers]);

  return {
    /** Also while the user is on the way out of sight. */
    disabled: !profile || hidden === 'going',
    /** Under 18, "Discoverable" can't be switched on. */
    isMinor: isYoung,
    /** While the age is unknown, too. */
    isAgeMissing,
    hasBirthday: !!row?.birth_date,
    isOn: (column: SwitchColumn) =>
      hidden !== 'going' && !!row && (unsentValueOf(column) ?? row[column] ?? true),
    set: (column: SwitchColumn, isOn: boolean) =>
      void (userId && privacySwitchOutbox.set(userId, column, isOn)),
  };
}

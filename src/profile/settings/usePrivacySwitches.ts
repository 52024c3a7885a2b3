import { useEffect } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { useStableHandlers } from '../../core/hooks/useStableHandlers';
import { useUnsentEntries } from '../../data/kit/outbox';
import { isMinor, profileAge } from '../../data/people/age';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { privacySwitchOutbox, type SwitchColumn } from './privacySwitchOutbox';

/** Privacy switches. Changes show immediately and are reverted only if the server rejects them. */
export function usePrivacySwitches() {
  const { user, profile, updateProfile } = useAuth();
  const userId = user?.id;
  // Offline, the cached row is shown.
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
    /** True also while the "disappear" request is pending. */
    disabled: !profile || hidden === 'going',
    /** Users under 18 can't enable "Discoverable". */
    isMinor: isYoung,
    /** The user's age is unknown; "Discoverable" is disabled, as for minors. */
    isAgeMissing,
    hasBirthday: !!row?.birth_date,
    isOn: (column: SwitchColumn) =>
      hidden !== 'going' && !!row && (unsentValueOf(column) ?? row[column] ?? true),
    set: (column: SwitchColumn, isOn: boolean) =>
      void (userId && privacySwitchOutbox.set(userId, column, isOn)),
  };
}

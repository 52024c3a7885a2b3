import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { isMinor } from '../../data/people/age';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useOwnRow } from '../page/useOwnRow';

export type SwitchColumn = 'is_discoverable' | 'show_online' | 'share_events';

/** Who sees what of the user. Each is stored at once, and comes back when it could not be. */
export function useSwitches() {
  const { profile, updateProfile } = useAuth();
  // Without a connection they stand as this device last saw them.
  const row = useOwnRow();
  const { hidden } = useIdentity();
  const change = useOptimistic();
  const [unsaved, setUnsaved] = useState<Partial<Record<SwitchColumn, boolean>>>({});
  const settle = (column: SwitchColumn, on: boolean) =>
    setUnsaved(({ [column]: latest, ...others }) =>
      latest === undefined || latest === on ? others : { ...others, [column]: latest },
    );

  return {
    /** Also while the user is on the way out of sight. */
    disabled: !profile || hidden === 'going',
    /** Under 18, "Discoverable" can't be switched on. */
    isMinor: isMinor(row),
    isOn: (column: SwitchColumn) => hidden !== 'going' && !!row && (unsaved[column] ?? row[column] ?? true),
    set: (column: SwitchColumn, on: boolean) =>
      change({
        key: column,
        apply: () => setUnsaved((now) => ({ ...now, [column]: on })),
        write: () => updateProfile({ [column]: on }),
        undo: () => settle(column, on),
        message: 'Could not save that setting. Try again.',
      }).then((stored) => {
        if (stored) settle(column, on);
        return stored;
      }),
  };
}

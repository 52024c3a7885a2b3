import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import type { FollowPreferences } from '../../data/events/eventFollows';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { ToggleRow } from '../../ui/ToggleRow';

const NOTIFICATION_OPTIONS = [
  ['notify_lineup', 'Lineup changes'],
  ['notify_nowplaying', 'Now playing'],
  ['notify_updates', 'Announcements'],
  ['notify_results', 'Results & awards'],
] as const;
const SPORT_NOTIFICATION_OPTIONS = [
  ['notify_goals', 'Goals & tries'],
  ['notify_results', 'Match results'],
  ['notify_fixtures', 'New fixtures'],
] as const;

interface FollowSheetProps {
  isSport: boolean;
  preferences: FollowPreferences;
  onSave: (preferences: FollowPreferences) => Promise<boolean>;
  onClose: () => void;
}

/** Lets the user select the notifications of an event they follow. */
export function FollowSheet({ isSport, preferences, onSave, onClose }: FollowSheetProps) {
  const [selection, setSelection] = useState(preferences);
  const [isSaving, startSaving, endSaving] = useBusy();

  const save = async () => {
    if (!startSaving()) return;
    const isStored = await onSave(selection);
    endSaving();
    if (isStored) onClose();
    else showToast('Could not save. Try again.', 'error');
  };

  return (
    <Sheet
      title="Notify me about"
      onClose={onClose}
      footer={<Button wide label="Save" busy={isSaving} onPress={() => void save()} />}
    >
      {(isSport ? SPORT_NOTIFICATION_OPTIONS : NOTIFICATION_OPTIONS).map(([flag, label]) => (
        <ToggleRow
          key={flag}
          title={label}
          value={selection[flag] === true}
          onChange={(isEnabled) => setSelection((now) => ({ ...now, [flag]: isEnabled }))}
        />
      ))}
    </Sheet>
  );
}

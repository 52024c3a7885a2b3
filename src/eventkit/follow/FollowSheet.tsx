import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import type { FollowPreferences } from '../../data/events/eventFollows';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { ToggleRow } from '../../ui/ToggleRow';

const KINDS = [
  ['notify_lineup', 'Lineup changes'],
  ['notify_nowplaying', 'Now playing'],
  ['notify_updates', 'Announcements'],
  ['notify_results', 'Results & awards'],
] as const;
const SPORT_KINDS = [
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

/** What somebody wants to hear of an event they follow. */
export function FollowSheet({ isSport, preferences, onSave, onClose }: FollowSheetProps) {
  const [wanted, setWanted] = useState(preferences);
  const [isSaving, startSaving, endSaving] = useBusy();

  const save = async () => {
    if (!startSaving()) return;
    const isStored = await onSave(wanted);
    endSaving();
    if (isStored) onClose();
    else tell('Could not save. Try again.', 'error');
  };

  return (
    <Sheet
      title="Notify me about"
      onClose={onClose}
      footer={<Button wide label="Save" busy={isSaving} onPress={() => void save()} />}
    >
      {(isSport ? SPORT_KINDS : KINDS).map(([flag, label]) => (
        <ToggleRow
          key={flag}
          title={label}
          value={wanted[flag] === true}
          onChange={(on) => setWanted((now) => ({ ...now, [flag]: on }))}
        />
      ))}
    </Sheet>
  );
}

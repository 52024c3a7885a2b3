import { useState } from 'react';
import { useFormProblem } from '../../../core/hooks/useFormProblem';
import { isEqual } from '../../../core/isEqual';
import { showToast } from '../../../core/toast';
import type { ScreenProps } from '../../../shell/screens';
import { submitBirthday } from '../../../shell/session/submitBirthday';
import { useAuth } from '../../../shell/session/useAuth';
import { Button } from '../../../ui/Button';
import { InlineError } from '../../../ui/InlineError';
import { Sheet } from '../../../ui/overlay/Sheet';
import { useSaveProfile } from '../../useSaveProfile';
import { AGE_SEARCH_NOTE, BirthdayFields } from './BirthdayFields';

/** Shown to users who can't be found, so that they don't fear to be found by entering their birthday. */
const STILL_HIDDEN_NOTE = 'Strangers find you only if you turn on "Discoverable" in Settings.';

/** Asks for the birthday alone. With `isForDiscovery`, "Discoverable" is turned on as well. */
export default function BirthdaySheet({ isForDiscovery, reason, onClose }: ScreenProps<'birthday'>) {
  const { profile, loading, refreshProfile } = useAuth();
  const stored = profile?.birth_date?.split('-').reverse() ?? ['', '', ''];
  const [typed, setTyped] = useState<string[] | null>(null);
  const [problem, setProblem] = useFormProblem<string>('');
  const { save, busy } = useSaveProfile();
  const birthday = typed ?? stored;

  const store = async () => {
    const born = submitBirthday(birthday, new Date(), true);
    if ('problem' in born) return setProblem(born.problem);
    const { birth_date } = born;
    if (!(await save({ birth_date, ...(isForDiscovery && { is_discoverable: true }) })))
      return setProblem('Not saved. Check your connection and try again.');
    showToast('Birthday saved', 'success');
    onClose();
  };

  return (
    <Sheet
      title="Your birthday"
      caption={reason}
      onClose={onClose}
      footer={
        <>
          {!!problem && <InlineError title={problem} />}
          <Button label="Save" wide busy={busy} disabled={!profile} onPress={() => void store()} />
        </>
      }
    >
      {!profile && !loading && (
        <InlineError title="Your details could not be loaded" onRetry={() => void refreshProfile()} />
      )}
      <BirthdayFields
        birthday={birthday}
        isNew={!isEqual(birthday, stored)}
        onChange={(next) => {
          setProblem('');
          setTyped(next);
        }}
        note={isForDiscovery || profile?.is_discoverable ? AGE_SEARCH_NOTE : STILL_HIDDEN_NOTE}
        isOnlyField
      />
    </Sheet>
  );
}

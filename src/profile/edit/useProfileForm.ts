import { useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { useFormProblem } from '../../core/hooks/useFormProblem';
import { useNow, useToday } from '../../core/hooks/useMinute';
import { MIN_AGE } from '../../core/settings/minAge';
import { GENDER_ANSWERS as ANSWERS, genderLabel } from '../../core/text/gender';
import { excessLengthText } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { isMinor } from '../../data/people/age';
import type { Update } from '../../data/records';
import { submitBirthday } from '../../shell/session/submitBirthday';
import { useAuth } from '../../shell/session/useAuth';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { changedTexts } from '../settings/changedTexts';
import { useSaveProfile } from '../useSaveProfile';
import { parseBirthYear } from './birthYear';

const MAX_TEXT_LENGTHS = {
  bio: 200,
  location: 300,
  website: 300,
  preferred_areas: 300,
} as const;
const FIELD_NAMES = {
  bio: 'bio',
  location: 'location',
  website: 'website',
  preferred_areas: 'list of areas',
};
type TextColumn = keyof typeof MAX_TEXT_LENGTHS;
type FormColumn = TextColumn | 'gender' | 'birth_year' | 'looking_for';

const toOption = (label: string) => ({ key: label, label });
export const PROFILE_GENDERS = ANSWERS.map(toOption);
const LOOKING_FOR_OPTIONS = [
  'Friends',
  'Dating',
  'Networking',
  'Event Crew',
  'Collaborations',
  'Just Vibing',
].map(toOption);

/** Profile form. Only changed fields are sent. */
export function useProfileForm(onStored: () => void) {
  const { user } = useAuth();
  const row = useOwnProfileRow();
  const [changes, setChanges] = useState<Partial<Record<FormColumn, string>>>({});
  const [problem, setProblem] = useFormProblem<string>('');
  const saveRow = useSaveProfile();
  const [isDraftRestored, setDraftRestored] = useState(false);
  const { clearDraft } = useDraft(
    user && `draft:profile:${user.id}`,
    () => changes,
    (draft) => {
      setChanges(draft);
      setDraftRestored(true);
    },
  );

  const value = (column: FormColumn) => changes[column] ?? String(row?.[column] || '');
  const set = (column: FormColumn, text: string) => {
    setProblem('');
    setChanges((now) => ({ ...now, [column]: text }));
  };

  const thisYear = Number(useToday().slice(0, 4));
  /** Returns the changes to send, or the validation problem. */
  const read = (): Update<'profiles'> | string => {
    const { birth_year, ...texts } = changes;
    for (const column of Object.keys(MAX_TEXT_LENGTHS) as TextColumn[]) {
      const excess = excessLengthText(value(column), MAX_TEXT_LENGTHS[column]);
      if (column in changes && excess) return `Your ${FIELD_NAMES[column]} is ${excess}.`;
    }
    const update: Update<'profiles'> = changedTexts(texts, row);
    if (birth_year === undefined || row?.birth_date) return update;
    const born = parseBirthYear(birth_year, thisYear);
    const birthday = born !== null && submitBirthday(['1', '1', String(born ?? birth_year)], new Date());
    if (born === undefined) return `Please enter a valid birth year (you must be ${MIN_AGE} or older).`;
    if (birthday && 'problem' in birthday) return birthday.problem;
    return born === row?.birth_year ? update : { ...update, birth_year: born };
  };

  /** The typed year if it differs from the stored one. */
  const newBirthYear =
    changes.birth_year === String(row?.birth_year ?? '')
      ? null
      : parseBirthYear(changes.birth_year ?? '', thisYear);
  const isYoung = useNow((now) => isMinor(row, now) || isMinor({ birth_year: newBirthYear }, now));

  return {
    username: row?.username || user?.user_metadata?.username || 'Raroz',
    text: (column: TextColumn) => ({
      value: value(column),
      onChangeText: (text: string) => set(column, text),
      characterLimit: MAX_TEXT_LENGTHS[column],
      counter: value(column).length > MAX_TEXT_LENGTHS[column] / 4,
    }),
    birthYear: value('birth_year'),
    newBirthYear,
    setBirthYear: (text: string) => set('birth_year', text),
    gender: genderLabel(value('gender')),
    setGender: (key: string | null) => set('gender', key ?? ''),
    lookingFor: value('looking_for'),
    lookingForOptions: isYoung
      ? LOOKING_FOR_OPTIONS.filter(({ key }) => key !== 'Dating')
      : LOOKING_FOR_OPTIONS,
    setLookingFor: (key: string | null) => set('looking_for', key ?? ''),
    /** Year of the stored date of birth, which overrides the typed year. */
    birthday: row?.birth_date?.slice(0, 4),
    isChanged: Object.keys(changes).length > 0,
    /** A draft of an earlier session was restored. */
    isDraftRestored,
    discard() {
      setProblem('');
      setChanges({});
      setDraftRestored(false);
    },
    problem,
    busy: saveRow.busy,
    canSave: !!row,

    async save() {
      const update = read();
      if (typeof update === 'string') return setProblem(update);
      if (!(await saveRow.save(update))) return setProblem('Not saved. Check your connection and try again.');
      clearDraft();
      showToast('Profile updated!', 'success');
      onStored();
    },
  };
}

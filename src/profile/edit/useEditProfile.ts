import { useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { useFault } from '../../core/hooks/useFault';
import { useNow, useToday } from '../../core/hooks/useMinute';
import { MIN_AGE } from '../../core/settings/minAge';
import { tell } from '../../core/tell';
import { GENDERS as ANSWERS, genderAnswer } from '../../core/text/gender';
import { tooLong } from '../../core/text/limits';
import { isMinor } from '../../data/people/age';
import type { Update } from '../../data/records';
import { useAuth } from '../../shell/session/useAuth';
import { useOwnRow } from '../page/useOwnRow';
import { changedTexts } from '../settings/changed';
import { useSaveRow } from '../useSaveRow';
import { readBirthYear } from './birthYear';
import { cityOf } from './cityOf';

/** How many letters each text takes. */
const MOST_TEXT = {
  bio: 200,
  location: 300,
  website: 300,
  preferred_areas: 300,
} as const;
const NAMES = {
  bio: 'bio',
  location: 'location',
  website: 'website',
  preferred_areas: 'list of areas',
};
type TextColumn = keyof typeof MOST_TEXT;
type Column = TextColumn | 'gender' | 'birth_year' | 'looking_for';

const choice = (label: string) => ({ key: label, label });
export const GENDERS = ANSWERS.map(choice);
const LOOKING_FOR = ['Friends', 'Dating', 'Networking', 'Event Crew', 'Collaborations', 'Just Vibing'].map(
  choice,
);

/** What the person tells about themselves, until it is saved. Only what was changed here is sent. */
export function useEditProfile(onStored: () => void) {
  const { user } = useAuth();
  const row = useOwnRow();
  const [typed, setTyped] = useState<Partial<Record<Column, string>>>({});
  const [problem, setProblem] = useFault<string>('');
  const saveRow = useSaveRow();
  const [isBack, setBack] = useState(false);
  const { clearDraft } = useDraft(
    user && `draft:profile:${user.id}`,
    () => typed,
    (kept) => {
      setTyped(kept);
      setBack(true);
    },
  );

  const value = (column: Column) =>
    typed[column] ?? String(row?.[column] || (column === 'location' && row?.city) || '');
  const set = (column: Column, text: string) => {
    setProblem('');
    setTyped((now) => ({ ...now, [column]: text }));
  };

  const thisYear = Number(useToday().slice(0, 4));
  /** What is sent, or what is wrong with it. */
  const read = (): Update<'profiles'> | string => {
    const { birth_year, ...texts } = typed;
    for (const column of Object.keys(MOST_TEXT) as TextColumn[]) {
      const excess = tooLong(value(column), MOST_TEXT[column]);
      if (column in typed && excess) return `Your ${NAMES[column]} is ${excess}.`;
    }
    const sent: Update<'profiles'> = changedTexts(texts, row);
    if (texts.location !== undefined)
      Object.assign(sent, changedTexts({ city: cityOf(texts.location) }, row));
    if (birth_year === undefined || row?.birth_date) return sent;
    const born = readBirthYear(birth_year, thisYear);
    if (born === undefined) return `Please enter a valid birth year (you must be ${MIN_AGE} or older).`;
    return born === row?.birth_year ? sent : { ...sent, birth_year: born };
  };

  /** The year as typed, where it isn't the one that is stored. */
  const newBirthYear =
    typed.birth_year === String(row?.birth_year ?? '')
      ? null
      : readBirthYear(typed.birth_year ?? '', thisYear);
  const isYoung = useNow((now) => isMinor(row, now) || isMinor({ birth_year: newBirthYear }, now));

  return {
    username: row?.username || user?.user_metadata?.username || 'Raroz',
    text: (column: TextColumn) => ({
      value: value(column),
      onChangeText: (text: string) => set(column, text),
      most: MOST_TEXT[column],
      counter: value(column).length > MOST_TEXT[column] / 4,
    }),
    birthYear: value('birth_year'),
    newBirthYear,
    setBirthYear: (text: string) => set('birth_year', text),
    gender: genderAnswer(value('gender')),
    setGender: (key: string | null) => set('gender', key ?? ''),
    lookingFor: value('looking_for'),
    wishes: isYoung ? LOOKING_FOR.filter(({ key }) => key !== 'Dating') : LOOKING_FOR,
    setLookingFor: (key: string | null) => set('looking_for', key ?? ''),
    /** The year, where the whole birthday is stored: that one counts. */
    birthday: row?.birth_date?.slice(0, 4),
    isChanged: Object.keys(typed).length > 0,
    /** Typed some other time, and never saved. */
    isBack,
    discard() {
      setProblem('');
      setTyped({});
      setBack(false);
    },
    problem,
    busy: saveRow.busy,
    canSave: !!row,

    async save() {
      const sent = read();
      if (typeof sent === 'string') return setProblem(sent);
      if (!(await saveRow.save(sent))) return setProblem('Not saved. Check your connection and try again.');
      clearDraft();
      tell('Profile updated!', 'success');
      onStored();
    },
  };
}

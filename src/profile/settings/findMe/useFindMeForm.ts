import { useState } from 'react';
import { useDraft } from '../../../core/hooks/useDraft';
import { useFormProblem } from '../../../core/hooks/useFormProblem';
import { isEqual } from '../../../core/isEqual';
import { excessLengthText } from '../../../core/text/limits';
import { showToast } from '../../../core/toast';
import type { Update } from '../../../data/records';
import { isValidEmail } from '../../../shell/session/accountRules';
import { submitBirthday } from '../../../shell/session/submitBirthday';
import { useAuth } from '../../../shell/session/useAuth';
import { useSaveProfile } from '../../useSaveProfile';
import { changedTexts } from '../changedTexts';

export const FIND_ME_TEXT_LENGTHS = {
  bio: 200,
  location: 300,
  first_name: 50,
  surname: 50,
  clan_name: 60,
  home_village: 60,
  email: 120,
} as const;
const MAX_LIST_ENTRIES = 100;
export type FindMeTextColumn = keyof typeof FIND_ME_TEXT_LENGTHS;
export type FindMeListColumn = 'interests' | 'languages' | 'community_tags';

export interface Sibling {
  name: string;
  age: number;
  relationship: string;
}

const EMPTY_SIBLING = { name: '', age: '', relationship: '' };
type NewSibling = typeof EMPTY_SIBLING;

/** Changed fields only, because the rest of the row may change meanwhile. */
interface FindMeChanges {
  texts: Partial<Record<FindMeTextColumn, string>>;
  lists: Partial<Record<FindMeListColumn, string[]>>;
  /** Day, month and year as typed. */
  birthday?: string[];
  siblings?: Sibling[];
  newSibling?: NewSibling;
}

const NO_CHANGES: FindMeChanges = { texts: {}, lists: {} };

/** Adds a sibling, unless an earlier attempt has stored it although its response was lost. */
const addSibling = (siblings: Sibling[], { name, age, relationship }: NewSibling) => {
  const added = { name: name.trim(), age: Number(age) || 0, relationship: relationship.trim() };
  const isAdded = (sibling: Sibling) =>
    sibling.name === added.name && sibling.age === added.age && sibling.relationship === added.relationship;
  return added.name && !siblings.some(isAdded) ? [...siblings, added] : siblings;
};

export function useFindMeForm(onStored: () => void) {
  const { user, profile } = useAuth();
  const [changes, setChanges] = useState<FindMeChanges>(NO_CHANGES);
  const [problem, setProblem] = useFormProblem<string>('');
  const saveRow = useSaveProfile();
  const [isDraftRestored, setDraftRestored] = useState(false);
  const change = (next: (now: FindMeChanges) => FindMeChanges) => {
    setProblem('');
    setChanges(next);
  };
  const { clearDraft } = useDraft(
    user && `draft:findme:${user.id}`,
    () => (isEqual(changes, NO_CHANGES) ? {} : changes),
    (draft) => {
      setChanges({ ...NO_CHANGES, ...draft });
      setDraftRestored(true);
    },
  );

  const storedBirthday = profile?.birth_date?.split('-').reverse() ?? ['', '', ''];
  const birthday = changes.birthday ?? storedBirthday;
  const storedSiblings = Array.isArray(profile?.siblings) ? (profile.siblings as unknown as Sibling[]) : [];
  const siblings = changes.siblings ?? storedSiblings;
  const { newSibling } = changes;

  /** Returns the changes to send, or the validation problem. */
  const read = (): Update<'profiles'> | string => {
    const { texts, lists } = changes;
    for (const [column, text] of Object.entries(texts)) {
      const excess = excessLengthText(text, FIND_ME_TEXT_LENGTHS[column as FindMeTextColumn]);
      if (excess) return `Your ${column.replace('_', ' ')} is ${excess}.`;
    }
    if (texts.email?.trim() && !isValidEmail(texts.email)) return 'Please enter a valid email address.';
    const update: Update<'profiles'> = changedTexts(texts as Record<string, string>, profile);
    if (Object.values(lists).some(({ length }) => length > MAX_LIST_ENTRIES))
      return `Choose at most ${MAX_LIST_ENTRIES} interests.`;
    for (const [column, keys] of Object.entries(lists))
      if (!isEqual(keys, profile?.[column as FindMeListColumn])) update[column as FindMeListColumn] = keys;
    if (changes.birthday && !isEqual(changes.birthday, storedBirthday)) {
      const born = submitBirthday(changes.birthday, new Date());
      if ('problem' in born) return born.problem;
      if (born.birth_date !== profile?.birth_date) update.birth_date = born.birth_date;
    }
    if (newSibling && !newSibling.name.trim() && (newSibling.age + newSibling.relationship).trim())
      return 'Give your sibling a name, or cancel it.';
    // Include a typed sibling even if its add button wasn't pressed.
    const all = newSibling ? addSibling(siblings, newSibling) : siblings;
    if (!isEqual(all, storedSiblings)) update.siblings = all as never;
    return update;
  };

  return {
    text: (column: FindMeTextColumn) => changes.texts[column] ?? profile?.[column] ?? '',
    setText: (column: FindMeTextColumn, text: string) =>
      change((now) => ({ ...now, texts: { ...now.texts, [column]: text } })),
    list: (column: FindMeListColumn): string[] => changes.lists[column] ?? profile?.[column] ?? [],
    setList: (column: FindMeListColumn, keys: string[]) =>
      change((now) => ({ ...now, lists: { ...now.lists, [column]: keys } })),
    birthday,
    /** The typed date differs from the stored one. */
    isBirthdayNew: !isEqual(birthday, storedBirthday),
    setBirthday: (value: string[]) => change((now) => ({ ...now, birthday: value })),
    siblings,
    setSiblings: (next: Sibling[]) => change((now) => ({ ...now, siblings: next })),
    newSibling,
    setNewSibling: (value: Partial<NewSibling>) =>
      change((now) => ({ ...now, newSibling: { ...EMPTY_SIBLING, ...now.newSibling, ...value } })),
    endSibling: (isAdded: boolean) =>
      change(({ newSibling: value, ...now }) =>
        value && isAdded ? { ...now, siblings: addSibling(siblings, value) } : now,
      ),
    /** A draft of an earlier session was restored. */
    isDraftRestored,
    discard() {
      change(() => NO_CHANGES);
      setDraftRestored(false);
    },
    problem,
    busy: saveRow.busy,
    canSave: !!profile,

    async save() {
      const update = read();
      if (typeof update === 'string') return setProblem(update);
      if (!(await saveRow.save(update))) return setProblem('Not saved. Check your connection and try again.');
      clearDraft();
      showToast('Profile saved!', 'success');
      onStored();
    },
  };
}

export type FindMeForm = ReturnType<typeof useFindMeForm>;

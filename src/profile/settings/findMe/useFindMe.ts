import { useState } from 'react';
import { useDraft } from '../../../core/hooks/useDraft';
import { useFault } from '../../../core/hooks/useFault';
import { isSame } from '../../../core/isSame';
import { tell } from '../../../core/tell';
import { tooLong } from '../../../core/text/limits';
import type { Update } from '../../../data/records';
import { isEmail, readFirstBirthday } from '../../../shell/session/accountRules';
import { useAuth } from '../../../shell/session/useAuth';
import { useSaveRow } from '../../useSaveRow';
import { changedTexts } from '../changed';

/** How many letters each text takes. */
export const TEXTS = {
  bio: 200,
  location: 300,
  first_name: 50,
  surname: 50,
  clan_name: 60,
  home_village: 60,
  email: 120,
} as const;
/** How many entries each list takes. */
const MOST_ENTRIES = 100;
export type TextColumn = keyof typeof TEXTS;
export type ListColumn = 'interests' | 'languages' | 'community_tags';

export interface Sibling {
  name: string;
  age: number;
  relationship: string;
}

/** One that is being typed. */
const NOBODY = { name: '', age: '', relationship: '' };
type NewSibling = typeof NOBODY;

/** Only what was changed here: whatever else the row holds may change meanwhile. */
interface Changes {
  texts: Partial<Record<TextColumn, string>>;
  lists: Partial<Record<ListColumn, string[]>>;
  /** Day, month and year as typed. */
  birthday?: string[];
  siblings?: Sibling[];
  newSibling?: NewSibling;
}

const NONE: Changes = { texts: {}, lists: {} };

/** One that an earlier try has stored, with its answer lost, is there already. */
const withSibling = (siblings: Sibling[], { name, age, relationship }: NewSibling) => {
  const added = { name: name.trim(), age: Number(age) || 0, relationship: relationship.trim() };
  const isAdded = (one: Sibling) =>
    one.name === added.name && one.age === added.age && one.relationship === added.relationship;
  return added.name && !siblings.some(isAdded) ? [...siblings, added] : siblings;
};

/** What the user tells about themselves, until it is saved. */
export function useFindMe(onStored: () => void) {
  const { user, profile } = useAuth();
  const [changes, setChanges] = useState<Changes>(NONE);
  const [problem, setProblem] = useFault<string>('');
  const saveRow = useSaveRow();
  const [isBack, setBack] = useState(false);
  const change = (next: (now: Changes) => Changes) => {
    setProblem('');
    setChanges(next);
  };
  const { clearDraft } = useDraft(
    user && `draft:findme:${user.id}`,
    () => (isSame(changes, NONE) ? {} : changes),
    (kept) => {
      setChanges({ ...NONE, ...kept });
      setBack(true);
    },
  );

  const storedBirthday = profile?.birth_date?.split('-').reverse() ?? ['', '', ''];
  const birthday = changes.birthday ?? storedBirthday;
  const storedSiblings = Array.isArray(profile?.siblings) ? (profile.siblings as unknown as Sibling[]) : [];
  const siblings = changes.siblings ?? storedSiblings;
  const { newSibling } = changes;

  /** What is sent, or what is wrong with it. */
  const read = (): Update<'profiles'> | string => {
    const { texts, lists } = changes;
    for (const [column, text] of Object.entries(texts)) {
      const excess = tooLong(text, TEXTS[column as TextColumn]);
      if (excess) return `Your ${column.replace('_', ' ')} is ${excess}.`;
    }
    if (texts.email?.trim() && !isEmail(texts.email)) return 'Please enter a valid email address.';
    const sent: Update<'profiles'> = changedTexts(texts as Record<string, string>, profile);
    if (Object.values(lists).some(({ length }) => length > MOST_ENTRIES))
      return `Choose at most ${MOST_ENTRIES} interests.`;
    for (const [column, keys] of Object.entries(lists))
      if (!isSame(keys, profile?.[column as ListColumn])) sent[column as ListColumn] = keys;
    if (changes.birthday) {
      const born = readFirstBirthday(changes.birthday, new Date());
      if ('problem' in born) return born.problem;
      if (born.birth_date !== profile?.birth_date) sent.birth_date = born.birth_date;
    }
    if (newSibling && !newSibling.name.trim() && (newSibling.age + newSibling.relationship).trim())
      return 'Give your sibling a name, or cancel it.';
    // One that was typed is meant, also when its own button was not pressed.
    const all = newSibling ? withSibling(siblings, newSibling) : siblings;
    if (!isSame(all, storedSiblings)) sent.siblings = all as never;
    return sent;
  };

  return {
    text: (column: TextColumn) => changes.texts[column] ?? profile?.[column] ?? '',
    setText: (column: TextColumn, text: string) =>
      change((now) => ({ ...now, texts: { ...now.texts, [column]: text } })),
    list: (column: ListColumn): string[] => changes.lists[column] ?? profile?.[column] ?? [],
    setList: (column: ListColumn, keys: string[]) =>
      change((now) => ({ ...now, lists: { ...now.lists, [column]: keys } })),
    birthday,
    /** Typed, and not the one that is stored. */
    isBirthdayNew: !isSame(birthday, storedBirthday),
    setBirthday: (typed: string[]) => change((now) => ({ ...now, birthday: typed })),
    siblings,
    setSiblings: (next: Sibling[]) => change((now) => ({ ...now, siblings: next })),
    newSibling,
    setNewSibling: (typed: Partial<NewSibling>) =>
      change((now) => ({ ...now, newSibling: { ...NOBODY, ...now.newSibling, ...typed } })),
    endSibling: (isAdded: boolean) =>
      change(({ newSibling: typed, ...now }) =>
        typed && isAdded ? { ...now, siblings: withSibling(siblings, typed) } : now,
      ),
    /** Something was typed some other time, and never saved. */
    isBack,
    discard() {
      change(() => NONE);
      setBack(false);
    },
    problem,
    busy: saveRow.busy,
    canSave: !!profile,

    async save() {
      const sent = read();
      if (typeof sent === 'string') return setProblem(sent);
      if (!(await saveRow.save(sent))) return setProblem('Not saved. Check your connection and try again.');
      clearDraft();
      tell('Profile saved!', 'success');
      onStored();
    },
  };
}

export type FindMe = ReturnType<typeof useFindMe>;

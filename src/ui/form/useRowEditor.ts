import { useState } from 'react';
import { askConfirm, type Question } from '../../core/confirm';
import { isSame } from '../../core/isSame';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import {
  type AnyForm,
  changedIn,
  emptyForm,
  type FormField,
  type FormOf,
  faultIn,
  formOfRow,
} from './fields';

/** Writes one kind of rows. What fails raises words for the user, or none. */
interface RowStore<Form> {
  /** `id` stays the same until the row is stored: a repeated insert is one row. */
  create: (eventId: string, fields: Form & { id: string }) => Promise<unknown>;
  /** Given what was changed alone, and the row as it was opened. Left out where rows stay as they are. */
  update?: (id: string, fields: Partial<Form>, row: object) => Promise<unknown>;
  delete: (id: string) => Promise<unknown>;
}

interface RowWords {
  added: string;
  updated?: string;
  /** When nobody knows why a row was not stored. */
  failed?: string;
  removal: Question;
  notRemoved?: string;
}

interface Editor<Fields extends readonly FormField[]> {
  eventId: string;
  fields: Fields;
  store: RowStore<FormOf<Fields>>;
  words: RowWords;
  /** Reads the list anew. */
  reload: () => void;
  /** What else is wrong with the form. */
  check?: (form: FormOf<Fields>) => string | null | undefined;
  /** Whether the form of a new row that was closed comes back as it was left: it does until that row is stored. */
  keepsForm?: (id: string) => boolean;
}

interface Opened {
  id: string;
  /** As it stood when the form was opened; a new one has none. */
  row?: object;
  /** Stays while the sheet leaves, and for whoever comes back to a save that failed. */
  form: AnyForm;
  /** The form as it was opened. */
  start: AnyForm;
  isOpen: boolean;
  isStored?: boolean;
}

/** Adds, changes and removes the rows of a list, each in one sheet with the same fields. */
export function useRowEditor<const Fields extends readonly FormField[]>({
  eventId,
  fields,
  store,
  words,
  reload,
  check,
  keepsForm,
}: Editor<Fields>) {
  const [opened, setOpened] = useState<Opened | null>(null);
  const [fault, setFault] = useState<string | null>(null);
  /** The rows that are being saved and removed. */
  const [saving, setSaving] = useState<string | null>(null);
  const [removing, setRemoving] = useState<string | null>(null);
  /** A save failed: it may have arrived, and only its answer not. */
  const [isUnsure, setUnsure] = useState(false);

  const open = (next: Pick<Opened, 'id' | 'row' | 'form'>) => {
    setFault(null);
    setUnsure(false);
    setOpened({ ...next, start: next.form, isOpen: true });
  };
  /** A slow save may end when another row stands in the sheet already. */
  const changeSheet = (id: string, changes: Partial<Opened>) =>
    setOpened((now) => (now?.id === id ? { ...now, ...changes } : now));
  const close = () => {
    if (opened) changeSheet(opened.id, { isOpen: false });
    if (isUnsure) reload();
  };

  const save = async () => {
    if (!opened?.isOpen || saving === opened.id) return;
    const { id, row, form } = opened;
    const wrong = faultIn(fields, form);
    setFault(wrong?.key ?? null);
    const why = wrong?.why ?? check?.(form as FormOf<Fields>);
    if (why) return tell(why, 'error');
    const changed = row && changedIn(fields, row, form);
    setSaving(id);
    try {
      if (row) await store.update?.(id, changed as Partial<FormOf<Fields>>, row);
      else await store.create(eventId, { ...(form as FormOf<Fields>), id });
      tell(changed ? (words.updated ?? 'Updated') : words.added, 'success');
      changeSheet(id, { isOpen: false, isStored: true });
      reload();
    } catch (error) {
      setUnsure(true);
      changeSheet(id, { isOpen: true });
      tell(messageOf(error) || (words.failed ?? 'Could not save. Try again.'), 'error');
    } finally {
      setSaving((now) => (now === id ? null : now));
    }
  };

  const remove = async ({ id }: { id: string }) => {
    if (!(await askConfirm(words.removal))) return;
    setRemoving(id);
    try {
      await store.delete(id);
    } catch {
      tell(words.notRemoved ?? 'Could not remove it. What is listed still stands.', 'error');
    } finally {
      setRemoving(null);
      reload();
    }
  };

  return {
    fields: fields as readonly FormField[],
    form: opened?.form ?? {},
    fault,
    isOpen: !!opened?.isOpen,
    isNew: !!opened && !opened.row,
    isSaving: !!opened && saving === opened.id,
    isUnsaved:
      !!opened && saving !== opened.id && !isSame(opened.form, opened.start) && (!!opened.row || !keepsForm),
    removing,
    add() {
      const isKept = opened && !opened.isStored && keepsForm?.(opened.id);
      open({ id: newId(), form: isKept ? opened.form : emptyForm(fields) });
    },
    edit: (row: { id: string }) => open({ id: row.id, row, form: formOfRow(fields, row) }),
    change(key: string, value: string | boolean) {
      if (fault === key) setFault(null);
      setOpened((now) => now && { ...now, form: { ...now.form, [key]: value } });
    },
    close,
    save: () => void save(),
    remove: (row: { id: string }) => void remove(row),
  };
}

export type RowEditor = ReturnType<typeof useRowEditor>;

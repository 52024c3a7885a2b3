import { useState } from 'react';
import { type ConfirmRequest, confirmAction } from '../../core/confirm';
import { isEqual } from '../../core/isEqual';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import {
  changedValues,
  emptyForm,
  type FormField,
  type FormValues,
  type FormValuesOf,
  findProblem,
  formValuesOf,
} from './formFields';

/** Writes one kind of rows. What fails raises words for the user, or none. */
interface RowStore<Form> {
  /** `id` stays the same until the row is stored: a repeated insert is one row. */
  create: (eventId: string, fields: Form & { id: string }) => Promise<unknown>;
  /** Given what was changed alone, and the row as it was opened. Left out where rows stay as they are. */
  update?: (id: string, fields: Partial<Form>, row: object) => Promise<unknown>;
  delete: (id: string) => Promise<unknown>;
}

interface RowMessages {
  added: string;
  updated?: string;
  /** When nobody knows why a row was not stored. */
  failed?: string;
  removal: ConfirmRequest;
  notRemoved?: string;
}

interface RowEditorOptions<Fields extends readonly FormField[]> {
  eventId: string;
  fields: Fields;
  store: RowStore<FormValuesOf<Fields>>;
  messages: RowMessages;
  /** Reads the list anew. */
  reload: () => void;
  /** What else is wrong with the form. */
  check?: (form: FormValuesOf<Fields>) => string | null | undefined;
  /** Whether the form of a new row that was closed comes back as it was left: it does until that row is stored. */
  keepsForm?: (id: string) => boolean;
}

interface EditedRow {
  id: string;
  /** As it stood when the form was opened; a new one has none. */
  row?: object;
  /** Stays while the sheet leaves, and for whoever comes back to a save that failed. */
  form: FormValues;
  /** The form as it was opened. */
  start: FormValues;
  isOpen: boolean;
  isStored?: boolean;
}

/** Adds, changes and removes the rows of a list, each in one sheet with the same fields. */
export function useRowEditor<const Fields extends readonly FormField[]>({
  eventId,
  fields,
  store,
  messages,
  reload,
  check,
  keepsForm,
}: RowEditorOptions<Fields>) {
  const [editedRow, setEditedRow] = useState<EditedRow | null>(null);
  const [invalidKey, setInvalidKey] = useState<string | null>(null);
  /** The rows that are being saved and removed. */
  const [saving, setSaving] = useState<string | null>(null);
  const [removing, setRemoving] = useState<string | null>(null);
  /** A save failed: it may have arrived, and only its answer not. */
  const [isUnsure, setUnsure] = useState(false);

  const open = (next: Pick<EditedRow, 'id' | 'row' | 'form'>) => {
    setInvalidKey(null);
    setUnsure(false);
    setEditedRow({ ...next, start: next.form, isOpen: true });
  };
  /** A slow save may end when another row stands in the sheet already. */
  const changeSheet = (id: string, changes: Partial<EditedRow>) =>
    setEditedRow((now) => (now?.id === id ? { ...now, ...changes } : now));
  const close = () => {
    if (editedRow) changeSheet(editedRow.id, { isOpen: false });
    if (isUnsure) reload();
  };

  const save = async () => {
    if (!editedRow?.isOpen || saving === editedRow.id) return;
    const { id, row, form } = editedRow;
    const problem = findProblem(fields, form);
    setInvalidKey(problem?.key ?? null);
    const message = problem?.why ?? check?.(form as FormValuesOf<Fields>);
    if (message) return showToast(message, 'error');
    const changedFields = row && changedValues(fields, row, form);
    setSaving(id);
    try {
      if (row) await store.update?.(id, changedFields as Partial<FormValuesOf<Fields>>, row);
      else await store.create(eventId, { ...(form as FormValuesOf<Fields>), id });
      showToast(changedFields ? (messages.updated ?? 'Updated') : messages.added, 'success');
      changeSheet(id, { isOpen: false, isStored: true });
      reload();
    } catch (error) {
      setUnsure(true);
      changeSheet(id, { isOpen: true });
      showToast(messageOf(error) || (messages.failed ?? 'Could not save. Try again.'), 'error');
    } finally {
      setSaving((now) => (now === id ? null : now));
    }
  };

  const remove = async ({ id }: { id: string }) => {
    if (!(await confirmAction(messages.removal))) return;
    setRemoving(id);
    try {
      await store.delete(id);
    } catch {
      showToast(messages.notRemoved ?? 'Could not remove it. What is listed still stands.', 'error');
    } finally {
      setRemoving(null);
      reload();
    }
  };

  return {
    fields: fields as readonly FormField[],
    form: editedRow?.form ?? {},
    fault: invalidKey,
    isOpen: !!editedRow?.isOpen,
    isNew: !!editedRow && !editedRow.row,
    isSaving: !!editedRow && saving === editedRow.id,
    isUnsaved:
      !!editedRow &&
      saving !== editedRow.id &&
      !isEqual(editedRow.form, editedRow.start) &&
      (!!editedRow.row || !keepsForm),
    removing,
    add() {
      const restoresForm = editedRow && !editedRow.isStored && keepsForm?.(editedRow.id);
      open({ id: newId(), form: restoresForm ? editedRow.form : emptyForm(fields) });
    },
    edit: (row: { id: string }) => open({ id: row.id, row, form: formValuesOf(fields, row) }),
    change(key: string, value: string | boolean) {
      if (invalidKey === key) setInvalidKey(null);
      setEditedRow((now) => now && { ...now, form: { ...now.form, [key]: value } });
    },
    close,
    save: () => void save(),
    remove: (row: { id: string }) => void remove(row),
  };
}

export type RowEditor = ReturnType<typeof useRowEditor>;

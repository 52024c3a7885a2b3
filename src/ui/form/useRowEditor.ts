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
  findFormProblem,
  formValuesOf,
} from './formFields';

/** Functions that store one type of row. Their errors may contain a message for the user. */
interface RowStore<Form> {
  /** `id` stays the same until the row is stored, so that a retried insert creates no duplicate. */
  create: (eventId: string, fields: Form & { id: string }) => Promise<unknown>;
  /**
   * Receives only the changed fields, and the row as it was when the form opened. Omit it if rows can't be
   * edited.
   */
  update?: (id: string, fields: Partial<Form>, row: object) => Promise<unknown>;
  delete: (id: string) => Promise<unknown>;
}

interface RowMessages {
  added: string;
  updated?: string;
  /** Message for a failed save without a known reason. */
  failed?: string;
  removal: ConfirmRequest;
  notRemoved?: string;
}

interface RowEditorOptions<Fields extends readonly FormField[]> {
  eventId: string;
  fields: Fields;
  store: RowStore<FormValuesOf<Fields>>;
  messages: RowMessages;
  reload: () => void;
  /** Additional validation. Returns an error message. */
  check?: (form: FormValuesOf<Fields>) => string | null | undefined;
  /** Returns whether the unsaved values of a new row are restored when the form is opened again. */
  keepsForm?: (id: string) => boolean;
}

interface EditedRow {
  id: string;
  /** The stored row when the form was opened; undefined for a new row. */
  row?: object;
  /** Kept after closing: for the exit animation, and to reopen the form if saving fails. */
  form: FormValues;
  /** The initial form values. */
  start: FormValues;
  isOpen: boolean;
  isStored?: boolean;
}

/** Adds, edits and deletes the rows of a list, using one sheet with a form. */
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
  /** Id of the row being saved. */
  const [saving, setSaving] = useState<string | null>(null);
  /** Id of the row being deleted. */
  const [removing, setRemoving] = useState<string | null>(null);
  /** A save failed, but the server may have stored the row and only its response was lost. */
  const [isUnsure, setUnsure] = useState(false);

  const open = (next: Pick<EditedRow, 'id' | 'row' | 'form'>) => {
    setInvalidKey(null);
    setUnsure(false);
    setEditedRow({ ...next, start: next.form, isOpen: true });
  };
  /**
   * Updates the row in the sheet. Ignores a row that is no longer there, since a slow save may finish after
   * another row was opened.
   */
  const changeSheet = (id: string, changes: Partial<EditedRow>) =>
    setEditedRow((now) => (now?.id === id ? { ...now, ...changes } : now));
  const close = () => {
    if (editedRow) changeSheet(editedRow.id, { isOpen: false });
    if (isUnsure) reload();
  };

  const save = async () => {
    if (!editedRow?.isOpen || saving === editedRow.id) return;
    const { id, row, form } = editedRow;
    const problem = findFormProblem(fields, form);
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
      showToast(messages.notRemoved ?? 'Could not remove it. Try again.', 'error');
    } finally {
      setRemoving(null);
      reload();
    }
  };

  return {
    fields: fields as readonly FormField[],
    form: editedRow?.form ?? {},
    invalidKey,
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

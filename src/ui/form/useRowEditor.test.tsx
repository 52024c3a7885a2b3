/*
 * Checks what the row editor does when a save ends only after its sheet was closed. The store's
 * `create` queues its outcome, so each test decides when a save ends and whether it fails.
 */
import { act, renderHook } from '@testing-library/react-native';
import { useRowEditor } from './useRowEditor';

// The mocked native module returns only zeros, which would make all ids equal.
jest.mock('expo-crypto', () => ({ getRandomValues: jest.requireActual('node:crypto').randomFillSync }));

/** Renders a row editor whose saves stay pending until the test resolves or rejects them. */
function programme() {
  // Oldest save first, the order in which `answer` settles them.
  const pendingSaves: ((error?: Error) => void)[] = [];
  const saved: string[] = [];
  const create = ({ name }: { name: string }) =>
    new Promise<void>((resolve, reject) => {
      pendingSaves.push((error) => {
        // A failed save returns before the name is recorded, so `saved` lists only stored rows.
        if (error) return reject(error);
        saved.push(name);
        resolve();
      });
    });
  const { result } = renderHook(() =>
    useRowEditor({
      eventId: 'e1',
      fields: [{ key: 'name', label: 'Name' }],
      store: { create: (_, fields) => create(fields), delete: async () => {} },
      messages: { added: 'Added', removal: { title: '', message: '', action: '' } },
      reload: () => {},
    }),
  );
  // Each step has its own `act`, because `save` and `close` read the row from the latest render.
  // The save is still pending when the sheet closes.
  const add = async (name: string) => {
    await act(async () => result.current.add());
    await act(async () => result.current.change('name', name));
    await act(async () => result.current.save());
    await act(async () => result.current.close());
  };
  const settleSave = (error?: Error) => act(async () => pendingSaves.shift()?.(error));
  // `editor` is a function because each render replaces `result.current`.
  return { editor: () => result.current, add, answer: settleSave, saved };
}

test('a slow save doesn’t change the row that is open by then', async () => {
  const { editor, add, answer: settleSave, saved } = programme();
  await add('Brenda');
  await act(async () => editor().add());
  await act(async () => editor().change('name', 'Oskido'));
  await settleSave();
  // The late success belongs to the id of 'Brenda', so it neither closes the sheet nor changes the
  // form of 'Oskido'.
  expect(editor()).toMatchObject({ isOpen: true, isSaving: false, form: { name: 'Oskido' } });
  await act(async () => editor().save());
  await settleSave();
  expect(editor().isOpen).toBe(false);
  expect(saved).toEqual(['Brenda', 'Oskido']);
});

test('reopens a closed form with its input when saving fails', async () => {
  const { editor, add, answer: settleSave } = programme();
  await add('Brenda');
  expect(editor().isOpen).toBe(false);
  await settleSave(new Error('No connection. Try again.'));
  // The closed row was still held in the editor, so the failure can open it again with the typed
  // name.
  expect(editor()).toMatchObject({ isOpen: true, isSaving: false, form: { name: 'Brenda' } });
});

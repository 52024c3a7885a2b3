import { act, renderHook } from '@testing-library/react-native';
import { storage } from '../../core/store/storage';
import { type SubmittedComment, useCommentDraft } from './useCommentDraft';

/** Renders the hook with a `send` function whose result the test controls. */
function writing(draft: string | null = null) {
  const sentComments: SubmittedComment[] = [];
  const resolvers: ((isStored: boolean) => void)[] = [];
  const send = (comment: SubmittedComment) => {
    sentComments.push(comment);
    return new Promise<boolean>((resolve) => resolvers.push(resolve));
  };
  const { result } = renderHook(() => useCommentDraft({ draft, send }));
  return {
    sent: sentComments,
    now: () => result.current,
    write: (text: string) => act(() => result.current.setText(text)),
    post: () => act(() => result.current.post()),
    answer: (isStored: boolean) => act(async () => resolvers.shift()?.(isStored)),
  };
}

test('returns failed text to the field with its reply target and id', async () => {
  const field = writing();
  act(() => field.now().setReplyTarget({ id: 'e1', name: 'lebo' }));
  field.write('  On my way ');
  field.post();
  expect(field.now()).toMatchObject({ text: '', to: null, isSending: true });
  await field.answer(false);
  expect(field.now()).toMatchObject({ text: 'On my way', to: { name: 'lebo' }, written: [] });
  field.post();
  await field.answer(true);
  expect(field.sent[1].id).toBe(field.sent[0].id);
  expect(field.now()).toMatchObject({ text: '', written: [{ state: 'stored' }] });
});

test('keeps a failed comment in the list if new text was typed', async () => {
  const field = writing();
  field.write('First');
  field.post();
  field.write('Second');
  field.post();
  await field.answer(false);
  expect(field.now()).toMatchObject({ text: 'Second', written: [{ text: 'First', state: 'failed' }] });
  act(() => field.now().retry(field.now().written[0]));
  await field.answer(true);
  expect(field.now().written).toMatchObject([{ text: 'First', state: 'stored' }]);
  expect(field.sent.map(({ id }) => id)).toEqual([field.sent[0].id, field.sent[0].id]);
});

test('resends a comment that was interrupted by closing the app', async () => {
  const lost: SubmittedComment = {
    id: 'w1',
    text: 'Lost',
    to: null,
    created_at: '2026-03-07T20:00:00Z',
    state: 'waiting',
  };
  await storage.setJson('draft:echo:e1:u1', { text: 'Half a', written: [lost] });
  const field = writing('draft:echo:e1:u1');
  await act(async () => {});
  expect(field.sent).toEqual([lost]);
  expect(field.now()).toMatchObject({ text: 'Half a', isSending: true });
  await field.answer(true);
  expect(field.now().isSending).toBe(false);
});

/*
 * Checks the pure functions behind the conversation list: previews, requests, the name filter and
 * how a live message changes a conversation. Each case starts from the same received message and
 * overrides a few fields. The applyMessage tests tell three outcomes apart: a changed copy, the
 * very same object when nothing changes, and null when a refetch is needed.
 */
import type { Conversation } from '../../data/messages/messageManager';
import {
  applyMessage,
  CONVERSATION_LIST_OPTIONS,
  filterConversations,
  isPendingRequest,
  isUnread,
  messagePreviewOf,
} from './conversations';

/**
 * Builds a text that the partner sent to 'me' at 20:00. `more` is spread last and so overrides any
 * default. The cast hides the fields left out, such as `has_unread`, which are undefined.
 */
const with_ = (partnerId: string, more: Partial<Conversation> = {}) =>
  ({
    id: `newest of ${partnerId}`,
    partnerId,
    partner: { id: partnerId, username: partnerId },
    sender_id: partnerId,
    recipient_id: 'me',
    body: 'Hi',
    message_type: 'text',
    created_at: '2027-01-08T20:00:00+00:00',
    ...more,
  }) as Conversation;
/**
 * Both have the same time, so the order function returns 0 for them and the stable sort keeps
 * their given order. The sorting checks below rely on this.
 */
const [naledi, chloe] = [with_('Naledi'), with_('chloe')];

// The photo case sets `body` to null to reach the fallback text, which is then prefixed like any
// other sent message.
test.each([
  ['a received message', {}, 'Hi'],
  ['a sent message', { sender_id: 'me', recipient_id: 'chloe' }, 'You: Hi'],
  [
    'a sent photo',
    { sender_id: 'me', recipient_id: 'chloe', body: null as never, message_type: 'image' },
    'You: Sent a photo',
  ],
])('returns the preview for %s', (_, newest, preview) =>
  expect(messagePreviewOf(with_('chloe', newest), 'me')).toBe(preview),
);

test('treats only received, unaccepted messages as requests', () => {
  const requestFields = { is_request: true, request_accepted: false };
  expect(isPendingRequest(with_('chloe', requestFields), 'me')).toBe(true);
  expect(isPendingRequest(with_('chloe', { ...requestFields, request_accepted: true }), 'me')).toBe(false);
  // Same flags, but sent by 'me': the sender waits for an answer and has nothing to accept.
  expect(
    isPendingRequest(with_('chloe', { ...requestFields, sender_id: 'me', recipient_id: 'chloe' }), 'me'),
  ).toBe(false);
});

test.each([
  ['  ', ['Naledi', 'chloe', 'nameless']],
  ['NAL', ['Naledi']],
  [' @nal', ['Naledi']],
])('filters conversations by %j', (text, expectedIds) => {
  // A partner without a username must not break the filter: blank text still keeps the
  // conversation, any other text drops it.
  const nameless = with_('nameless', { partner: { id: 'x' } as Conversation['partner'] });
  expect(filterConversations([naledi, chloe, nameless], text).map(({ partnerId }) => partnerId)).toEqual(
    expectedIds,
  );
});

describe('applyMessage', () => {
  // Sent by 'me' at 20:05, five minutes after the latest message of `chloe`.
  const message = {
    id: 'm',
    sender_id: 'me',
    recipient_id: 'chloe',
    created_at: '2027-01-08T20:05:00Z',
    body: 'Yebo',
  };

  test('moves the conversation of a new message to the top', () => {
    // The message carries no partner, so the match on `username` proves that the conversation's
    // own fields survive the merge.
    const next = applyMessage(chloe, message)!;
    expect(next).toMatchObject({ partnerId: 'chloe', body: 'Yebo', partner: { username: 'chloe' } });
    expect([naledi, next].sort(CONVERSATION_LIST_OPTIONS.order)).toEqual([next, naledi]);
  });

  test('ignores older messages and updates the latest in place', () => {
    // 19:00 is before 20:00, so the message isn't the latest. `toBe` demands the same object,
    // which lets memoized rows skip a render.
    expect(applyMessage(chloe, { ...message, created_at: '2027-01-08T19:00:00Z' })).toBe(chloe);
    // Same id and time as the latest message, as when it is marked as read: the fields are merged,
    // but the conversation doesn't move.
    const read = { ...message, id: chloe.id, created_at: chloe.created_at, read_at: '2027-01-08T20:06:00Z' };
    const next = applyMessage(chloe, read)!;
    expect(next).toMatchObject({ partnerId: 'chloe', read_at: read.read_at });
    expect([naledi, next].sort(CONVERSATION_LIST_OPTIONS.order)).toEqual([naledi, next]);
  });

  test('keeps the unread mark after a reply from another device', () => {
    // Their unread message sets the mark, and the later reply from 'me' leaves it alone, since
    // only the partner's messages change it.
    const theirs = { ...message, id: 'theirs', sender_id: 'chloe', recipient_id: 'me', read_at: null };
    const reply = { ...message, id: 'answer', created_at: '2027-01-08T20:06:00Z' };
    const withQuestion = applyMessage(chloe, theirs)!;
    const withReply = applyMessage(withQuestion, reply)!;
    expect([chloe, withQuestion, withReply].map((conversation) => !!isUnread(conversation))).toEqual([
      false,
      true,
      true,
    ]);
    // The message from 20:05 is now older than the reply from 20:06, so it only clears the mark.
    const read = applyMessage(withReply, { ...theirs, read_at: '2027-01-08T20:07:00Z' })!;
    expect([isUnread(read), read.body]).toEqual([false, 'Yebo']);
  });

  test('requires a refetch when the latest or unread message is deleted', () => {
    const deletedMessage = { ...message, id: chloe.id, deleted_at: '2027-01-08T20:06:00Z' };
    expect(applyMessage(chloe, deletedMessage)).toBeNull();
    // Not the latest message, so deleting it matters only while something is unread: it may have
    // been the one that set the mark, and the conversation alone can't tell.
    const theirs = { ...deletedMessage, id: 'theirs', sender_id: 'chloe', recipient_id: 'me' };
    expect(applyMessage(chloe, theirs)).toBe(chloe);
    expect(applyMessage({ ...chloe, has_unread: true }, theirs)).toBeNull();
  });
});

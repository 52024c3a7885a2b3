/*
 * Checks which request state 'me' sees for no messages, for those of one side or both, and for a
 * row marked `request_accepted`, which is enough by itself whoever sent it.
 */
import { requestStateOf } from './requestStateOf';

const [mine, hers] = [{ sender_id: 'me' }, { sender_id: 'her' }].map((sender) => ({
  ...sender,
  request_accepted: false,
}));
test.each([
  ['nothing', [], 'none'],
  ['only sent messages', [mine, mine], 'pending'],
  ['only received messages', [hers], 'incoming_request'],
  ['a reply', [hers, mine], 'accepted'],
  ['an accepted message request', [{ ...hers, request_accepted: true }], 'accepted'],
  ['a message to a match', [{ ...mine, request_accepted: true }], 'accepted'],
])('returns the request state after %s', (_, rows, expected) =>
  expect(requestStateOf(rows, 'me')).toBe(expected),
);

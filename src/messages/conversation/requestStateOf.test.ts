import { requestStateOf } from './requestStateOf';

const [mine, hers] = [{ sender_id: 'me' }, { sender_id: 'her' }].map((sender) => ({
  ...sender,
  request_accepted: false,
}));
test.each([
  ['nothing', [], 'none'],
  ['my lines alone', [mine, mine], 'pending'],
  ['hers alone', [hers], 'incoming_request'],
  ['an answer', [hers, mine], 'accepted'],
  ['hers, let in', [{ ...hers, request_accepted: true }], 'accepted'],
  ['mine, to a match', [{ ...mine, request_accepted: true }], 'accepted'],
])('returns the request state after %s', (_, rows, expected) =>
  expect(requestStateOf(rows, 'me')).toBe(expected),
);

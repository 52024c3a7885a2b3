import { renderHook } from '@testing-library/react-native';
import { setConfirm } from '../core/confirm';
import type { Event } from '../data/records';
import { answer } from '../eventkit/answering';
import { eventStore } from '../eventkit/eventStore';
import { useAnswers } from './useAnswers';

jest.mock('../eventkit/answering', () => ({ ANSWER_WORDS: {}, answer: jest.fn(async () => true) }));

test.each([
  ['a booked tier is given up only by who says so', 'table', false, 0],
  ['or who does', 'table', true, 1],
  ['another place at once', null, false, 1],
])('%s', async (_, tier, says, answers) => {
  jest.mocked(answer).mockClear();
  setConfirm(async () => says);
  const event = { id: 'feast', rsvp_tiers: [{ id: 'table', name: 'Table' }] } as Event;
  eventStore.learnMarks(event.id, { answer: 'going', tier }, Date.now());
  const { result } = await renderHook(() => useAnswers(event, 'me', jest.fn()));
  await result.current.answer('not_going');
  expect(answer).toHaveBeenCalledTimes(answers);
});

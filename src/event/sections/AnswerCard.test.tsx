import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { askConfirm } from '../../core/confirm';
import { eventStore } from '../../eventkit/eventStore';
import { renderInApp } from '../../ui/testing';
import type { EventPage } from '../useEventPage';
import { AnswerCard } from './AnswerCard';

jest.mock('../../core/confirm', () => ({ askConfirm: jest.fn(async () => false), setConfirm() {} }));
jest.mock('../rsvp/NamedToHost', () => ({ NamedToHost: () => null }));

test.each([
  ['a place at an event with room for 100', 'Maybe', { answer: 'going' }, 100, true],
  ['a place in a tier', 'Not Going', { answer: 'going', tier: 'vip' }, 0, true],
  ['a tier in mind', 'Not Going', { answer: 'maybe', tier: 'vip' }, 0, true],
  ['a turn in line', 'Not Going', { line: 'vip' }, 100, true],
  ['a place in a tier, and keeps it', 'Maybe', { answer: 'going', tier: 'vip' }, 0, false],
  ['an answer where there is room for all', 'Not Going', { answer: 'going' }, 0, false],
  ['no place yet', 'Locked In', {}, 100, false],
])('a slip beside the poster: whoever has %s, and taps "%s"', async (_, label, held, capacity, isAsked) => {
  jest.mocked(askConfirm).mockClear();
  const answer = jest.fn();
  const page = {
    event: { id: 'jazz' },
    userId: 'thandi',
    standing: { answer: null, tier: null, line: null, ...held },
    canAnswer: true,
    capacity,
    answer,
  } as unknown as EventPage;
  await renderInApp(<AnswerCard page={page} />);
  await fireEvent.press(screen.getByRole('radio', { name: label }));
  await waitFor(() => expect(jest.mocked(askConfirm).mock.calls.length + answer.mock.calls.length).toBe(1));
  expect(answer).toHaveBeenCalledTimes(isAsked ? 0 : 1);
  if (!isAsked) return;
  jest.mocked(askConfirm).mockResolvedValueOnce(true);
  await fireEvent.press(screen.getByRole('radio', { name: label }));
  await waitFor(() => expect(answer).toHaveBeenCalledTimes(1));
});

test('a guest who turns out to hold a place, once they have signed in, is asked too', async () => {
  jest.mocked(askConfirm).mockClear();
  const answer = jest.fn();
  const pageOf = (userId: string | null) =>
    ({
      event: { id: 'soul' },
      userId,
      standing: { answer: null, tier: null, line: null },
      canAnswer: true,
      capacity: 100,
      answer,
      refresh: async () => eventStore.learnMarks('soul', { answer: 'going' }, Date.now()),
    }) as unknown as EventPage;
  const { rerender } = await renderInApp(<AnswerCard page={pageOf(null)} />);
  await fireEvent.press(screen.getByRole('radio', { name: 'Maybe' }));
  answer.mockClear();
  await act(async () => rerender(<AnswerCard page={pageOf('thandi')} />));
  expect(askConfirm).toHaveBeenCalledTimes(1);
  expect(answer).not.toHaveBeenCalled();
});

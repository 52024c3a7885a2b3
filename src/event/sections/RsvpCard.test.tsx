import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { confirmAction } from '../../core/confirm';
import { eventStore } from '../../eventkit/eventStore';
import { renderInApp } from '../../ui/testing';
import type { EventPage } from '../useEventPage';
import { RsvpCard } from './RsvpCard';

jest.mock('../../core/confirm', () => ({
  confirmAction: jest.fn(async () => false),
  setConfirmHandler() {},
}));
jest.mock('../rsvp/RsvpVisibility', () => ({ RsvpVisibility: () => null }));

test.each([
  ['a spot at a limited event', 'Maybe', { rsvp: 'going' }, 100, true],
  ['a spot in a tier', 'Not Going', { rsvp: 'going', tier: 'vip' }, 0, true],
  ['a maybe RSVP with a tier', 'Not Going', { rsvp: 'maybe', tier: 'vip' }, 0, true],
  ['a waitlist entry', 'Not Going', { line: 'vip' }, 100, true],
  ['a tier spot that stays reserved', 'Maybe', { rsvp: 'going', tier: 'vip' }, 0, false],
  ['an RSVP without a capacity limit', 'Not Going', { rsvp: 'going' }, 0, false],
  ['no RSVP yet', 'Locked In', {}, 100, false],
])(
  'asks before giving up a spot: user with %s taps "%s"',
  async (_, label, viewerState, capacity, isAsked) => {
    jest.mocked(confirmAction).mockClear();
    const setRsvp = jest.fn();
    const page = {
      event: { id: 'jazz' },
      userId: 'thandi',
      viewerStatus: { rsvp: null, tier: null, line: null, ...viewerState },
      canAnswer: true,
      capacity,
      answer: setRsvp,
    } as unknown as EventPage;
    await renderInApp(<RsvpCard page={page} />);
    await fireEvent.press(screen.getByRole('radio', { name: label }));
    await waitFor(() =>
      expect(jest.mocked(confirmAction).mock.calls.length + setRsvp.mock.calls.length).toBe(1),
    );
    expect(setRsvp).toHaveBeenCalledTimes(isAsked ? 0 : 1);
    if (!isAsked) return;
    jest.mocked(confirmAction).mockResolvedValueOnce(true);
    await fireEvent.press(screen.getByRole('radio', { name: label }));
    await waitFor(() => expect(setRsvp).toHaveBeenCalledTimes(1));
  },
);

test('asks before giving up a spot that is known only after signing in', async () => {
  jest.mocked(confirmAction).mockClear();
  const setRsvp = jest.fn();
  const pageOf = (userId: string | null) =>
    ({
      event: { id: 'soul' },
      userId,
      viewerStatus: { rsvp: null, tier: null, line: null },
      canAnswer: true,
      capacity: 100,
      answer: setRsvp,
      refresh: async () => eventStore.updateViewerStatus('soul', { rsvp: 'going' }, Date.now()),
    }) as unknown as EventPage;
  const { rerender } = await renderInApp(<RsvpCard page={pageOf(null)} />);
  await fireEvent.press(screen.getByRole('radio', { name: 'Maybe' }));
  setRsvp.mockClear();
  await act(async () => rerender(<RsvpCard page={pageOf('thandi')} />));
  expect(confirmAction).toHaveBeenCalledTimes(1);
  expect(setRsvp).not.toHaveBeenCalled();
});

import { act, fireEvent, screen } from '@testing-library/react-native';
import { answer } from '../../eventkit/answering';
import { eventStore } from '../../eventkit/eventStore';
import { heldAnswers } from '../../eventkit/heldAnswers';
import { renderInApp } from '../../ui/testing';
import { WeekendPlannerCard } from './WeekendPlannerCard';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'thandi' } }) }));
jest.mock('../../device/viewerPlace', () => ({ viewerPlace: { known: async () => null } }));
jest.mock('../../device/locationService', () => ({ LocationService: { getUnasked: async () => null } }));
jest.mock('../../eventkit/reads', () => ({ readOwnMarks: async () => [] }));
jest.mock('../../eventkit/answering', () => ({ answer: jest.fn(async () => true) }));
jest.mock('../../eventkit/heldAnswers', () => ({ heldAnswers: { all: jest.fn() } }));
jest.mock('./weekendPlans', () => ({
  suggestWeekendPlans: async () => [
    {
      date: '2027-03-06',
      label: 'Sat',
      event: { id: 'jazz', title: 'Rooftop jazz', event_date: '2027-03-06' },
    },
  ],
}));

test.each([
  ['plans to go', null, [], 1],
  ['has taken a place on its page meanwhile keeps the ticket', 'going', [], 0],
  ['has asked for one there without a connection still does', null, [{ id: 'jazz', status: 'going' }], 0],
] as const)('whoever %s', async (_, given, waiting, answers) => {
  jest.mocked(answer).mockClear();
  jest.mocked(heldAnswers.all).mockReturnValue(waiting as never);
  await renderInApp(<WeekendPlannerCard />);
  const plan = await screen.findByText('Plan it');
  eventStore.learnMarks('jazz', { answer: given }, Date.now());
  await fireEvent.press(plan);
  await act(() => new Promise((settled) => setTimeout(settled, 50)));
  expect(screen.queryByText('Rooftop jazz')).toBeNull();
  expect(answer).toHaveBeenCalledTimes(answers);
});

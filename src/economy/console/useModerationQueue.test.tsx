/*
 * Plays one moderator's session through several polls, with the backend and the session mocked.
 * The list returned by the mocked read is replaced before time moves on, and the displayed cases
 * are compared after each poll. The steps build on each other, so their order matters.
 */
import { act, renderHook } from '@testing-library/react-native';
import { getModerationQueue, type ModerationItem, moderateContent } from '../../data/people/moderation';
import { useModerationQueue } from './useModerationQueue';

jest.mock('../../data/people/moderation');
/**
 * Jest moves jest.mock calls above other code and accepts outside variables in their factories
 * only if the names start with `mock`.
 */
const mockRefresh = jest.fn();
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ refreshProfile: mockRefresh }) }));

/**
 * `minute` must be a single digit, because the timestamp already contains the leading zero.
 */
const reported = (id: string, minute: number): ModerationItem => ({
  type: 'user',
  id,
  label: `@${id}`,
  reports: 1,
  lastReported: `2026-12-31T21:0${minute}:00Z`,
  reasons: 'Safety concern (1)',
  details: null,
  startsAt: null,
});

test('adds new cases at the top and decides on displayed versions', async () => {
  jest.useFakeTimers();
  const readQueue = jest.mocked(getModerationQueue);
  const decide = jest.mocked(moderateContent).mockResolvedValue('stored');
  // The default equals the hook's polling interval, so one call triggers one poll. The async
  // variant also lets pending promises settle.
  const later = (ms = 30_000) => act(() => jest.advanceTimersByTimeAsync(ms));
  readQueue.mockResolvedValue([]);
  const { result } = renderHook(() => useModerationQueue(() => {}));
  // Characters 14 and 15 of the timestamp are the minutes, which show the version of the displayed
  // report.
  const displayedCases = () =>
    result.current.items.map(({ id, lastReported }) => `${id} ${lastReported?.slice(14, 16)}`);
  await act(async () => {});

  readQueue.mockResolvedValue([reported('rival', 1)]);
  await later();
  expect(displayedCases()).toEqual(['rival 01']);
  // The rival's report is now from minute 2, but the card stays at minute 1, the version that the
  // moderator has seen.
  readQueue.mockResolvedValue([reported('stalker', 2), reported('rival', 2)]);
  await later();
  expect(displayedCases()).toEqual(['stalker 02', 'rival 01']);

  // Restoring needs no confirmation dialog, so none has to be mocked.
  await act(() => result.current.resolveMod(result.current.items[1], 'restore'));
  expect(decide).toHaveBeenCalledWith('user', 'rival', 'restore', '2026-12-31T21:01:00Z');
  // The decided card keeps its place for one second before it disappears.
  await later(1000);
  expect(displayedCases()).toEqual(['stalker 02']);
  // The newer report has a different key than the decided case, so the rival appears again.
  readQueue.mockResolvedValue([reported('rival', 3), reported('stalker', 2)]);
  await later();
  expect(displayedCases()).toEqual(['rival 03', 'stalker 02']);

  // `undefined` means that the user is no longer an admin: the refreshed profile closes the console.
  expect(mockRefresh).not.toHaveBeenCalled();
  readQueue.mockResolvedValue(undefined);
  await later();
  expect(mockRefresh).toHaveBeenCalledTimes(1);
  expect(displayedCases()).toEqual(['rival 03', 'stalker 02']);
});

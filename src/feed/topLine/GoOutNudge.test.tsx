import { act, fireEvent, screen } from '@testing-library/react-native';
import { storage } from '../../core/store/storage';
import { runSignOutHandlers } from '../../core/store/userSession';
import type { Event } from '../../data/records';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import type { FeedSlotProps } from '../../shell/slots';
import { renderInApp } from '../../ui/testing';
import GoOutNudge from './GoOutNudge';
import { TopLineContext } from './TopLineContext';

const event = { id: 'e1', title: 'Deep End', city: 'Durban' } as Event;
const onPostEvent = jest.fn();
const section = { userId: null, events: [event], topEvent: null, onPostEvent } as unknown as FeedSlotProps;
const nudge = (topLineState: 'ours' | 'taken' | 'free' | 'below') => (
  <AuthContext value={{ profile: null, loading: false } as AuthState}>
    <TopLineContext value={topLineState}>
      <GoOutNudge section={section} people={null} />
    </TopLineContext>
  </AuthContext>
);
const wait = () => act(async () => void (await jest.advanceTimersByTimeAsync(2000)));
const button = () => screen.queryByRole('button', { name: /^Host an event: Your playlist/ });

beforeEach(async () => {
  runSignOutHandlers();
  await storage.setJson('zuzez_nudge_state', { recent: [] });
  jest.useFakeTimers();
  jest.spyOn(Math, 'random').mockReturnValue(0);
});
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('shows a nudge if there is no other message, and records it', async () => {
  const { rerender } = await renderInApp(nudge('taken'));
  await wait();
  expect(button()).toBeNull();

  rerender(nudge('free'));
  await wait();
  expect(button()).not.toBeNull();
  expect(await storage.getJson('zuzez_nudge_state')).toEqual({ recent: [] });

  rerender(nudge('ours'));
  await wait();
  expect(await storage.getJson('zuzez_nudge_state')).toMatchObject({ recent: [1] });
  await act(async () => fireEvent.press(button()!));
  expect(onPostEvent).toHaveBeenCalledTimes(1);
  expect(button()).toBeNull();
});

test("shows the device's first nudge below the first card", async () => {
  await storage.remove('zuzez_nudge_state');
  const { rerender } = await renderInApp(nudge('free'));
  await wait();
  expect(button()).toBeNull();
  rerender(nudge('below'));
  await wait();
  expect(button()).not.toBeNull();
  expect(await storage.getJson('zuzez_nudge_state')).toMatchObject({ recent: [1] });
});

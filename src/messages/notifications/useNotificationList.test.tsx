import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import {
  NotificationManager,
  type NotificationWithActor,
} from '../../data/notifications/notificationManager';
import { ownNotifications } from '../../data/notifications/ownNotifications';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import { useNotificationList } from './useNotificationList';

const notice = (id: string, created_at: Date, read: boolean) =>
  ({ id, created_at: created_at.toISOString(), read }) as NotificationWithActor;
const wrapper = ({ children }: { children: ReactNode }) => (
  <AuthContext value={{ user: null, profile: null } as AuthState}>{children}</AuthContext>
);

test('selects the newest period with unread notifications on a new day', async () => {
  const evening = new Date(2027, 2, 5, 21);
  const storedNotifications = [notice('evening', new Date(2027, 2, 5, 20), true)];
  jest.spyOn(NotificationManager, 'fetch').mockImplementation(async () => [...storedNotifications]);
  jest.spyOn(ownNotifications, 'watch').mockReturnValue(() => {});
  const { result, rerender } = renderHook(({ now }: { now: Date }) => useNotificationList('me', false, now), {
    initialProps: { now: evening },
    wrapper,
  });
  await act(async () => {});
  act(() => result.current.choose('Today'));
  const displayed = () => [result.current.segment, ...result.current.rows.map(({ id }) => id)];
  expect(displayed()).toEqual(['Today', 'evening']);

  rerender({ now: new Date(2027, 2, 6, 8) });
  await act(async () => {});
  expect(displayed()).toEqual(['This Week', 'evening']);

  act(() => result.current.choose('This Week'));
  storedNotifications.unshift(notice('night', new Date(2027, 2, 7, 3), false));
  rerender({ now: new Date(2027, 2, 7, 8) });
  await act(async () => {});
  expect(displayed()).toEqual(['Today', 'night']);

  // Being offline in the morning must not remove any notifications.
  storedNotifications.push(
    ...Array.from({ length: 50 }, (_, index) => notice(`${index}`, new Date(2027, 2, 7, 2), true)),
  );
  await act(async () => result.current.reload());
  jest.spyOn(NotificationManager, 'fetch').mockResolvedValue(undefined);
  rerender({ now: new Date(2027, 2, 8, 8) });
  await act(async () => {});
  expect(result.current.rows).toHaveLength(52);
});

test('marks notifications as read that arrive while the list is visible', async () => {
  jest.useFakeTimers();
  const now = new Date();
  const storedNotifications = [notice('first', now, false)];
  jest.spyOn(NotificationManager, 'fetch').mockImplementation(async () => [...storedNotifications]);
  const mark = jest.spyOn(NotificationManager, 'markPeriodRead').mockResolvedValue(true);
  const watch = jest.spyOn(ownNotifications, 'watch').mockReturnValue(() => {});
  const { result } = renderHook(() => useNotificationList('me', true, now), { wrapper });
  // Advance in steps, because each render in between starts the next timer.
  const waitForMarking = async () => {
    for (let second = 0; second < 4; second++) await act(() => jest.advanceTimersByTimeAsync(1000));
  };
  await waitForMarking();
  expect([mark.mock.calls.length, result.current.rows[0].read]).toEqual([1, true]);
  storedNotifications[0] = { ...storedNotifications[0], read: true };
  storedNotifications.unshift(notice('second', now, false));
  await act(async () => watch.mock.lastCall?.[1].onRow?.(storedNotifications[0], true));
  await waitForMarking();
  expect([mark.mock.calls.length, result.current.rows[0]]).toEqual([
    2,
    { ...storedNotifications[0], read: true },
  ]);
  jest.useRealTimers();
});

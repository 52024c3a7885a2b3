import { act, screen } from '@testing-library/react-native';
import { type Echo, Echoes } from '../../data/events/night/echoes';
import type { Event } from '../../data/records';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import { renderInApp } from '../../ui/testing';
import EchoSection from './EchoSection';

jest.mock('../../data/events/eventBroadcasts', () => ({ watchEventBroadcasts: () => () => {} }));

test('updates the age of an Echo while the page is open', async () => {
  const postedAt = new Date('2027-03-05T19:00:00Z');
  jest.useFakeTimers({ now: postedAt });
  const echo = { id: 'e1', body: 'No queue', created_at: postedAt.toISOString(), likes: 0 } as Echo;
  jest.spyOn(Echoes, 'fetch').mockResolvedValue([echo]);
  await renderInApp(
    <AuthContext value={{ user: null, profile: null } as AuthState}>
      <EchoSection event={{ id: 'party' } as Event} userId={null} isAsked />
    </AuthContext>,
  );
  await act(async () => {});
  expect(screen.getByText('now')).toBeTruthy();
  jest.setSystemTime(postedAt.getTime() + 3 * 3_600_000);
  act(() => void jest.advanceTimersByTime(60_000));
  expect(screen.getByText('3h')).toBeTruthy();
  jest.useRealTimers();
});

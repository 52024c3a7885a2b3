/*
 * Renders the panel as an organiser sees it and checks that the event's stats leave the screen on
 * switching to manual check-in.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { renderInApp } from '../../ui/testing';
import EventAdminPanel from './EventAdminPanel';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'host' } }) }));
// With `loading` false and `canScan` true the panel doesn't close itself; as organiser it opens on
// the live feed.
jest.mock('../../eventkit/useEventRole', () => ({
  useEventRole: () => ({ isOrganiser: true, canScan: true, loading: false }),
}));
// The labels appear even without counts, so the test can look for "Echoes".
jest.mock('../useEventCounts', () => ({ useEventCounts: () => ({ state: 'ready', value: undefined }) }));
jest.mock('../activity/LiveActivityTab', () => ({ LiveActivityTab: () => null }));
jest.mock('./ManualCheckIn', () => ({ ManualCheckIn: () => null }));

test('hides the event stats on the check-in tabs', async () => {
  await renderInApp(<EventAdminPanel event={{ id: 'e' } as never} onClose={() => {}} />);
  expect(screen.getByText('Echoes')).toBeTruthy();
  await fireEvent.press(screen.getByText('Manual'));
  expect(screen.queryByText('Echoes')).toBeNull();
});

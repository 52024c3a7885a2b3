import { fireEvent, screen } from '@testing-library/react-native';
import { useWindowDimensions } from 'react-native';
import { renderInApp } from '../../ui/testing';
import EventAdminPanel from './EventAdminPanel';

jest.mock('react-native/Libraries/Utilities/useWindowDimensions', () => ({ default: jest.fn() }));
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'host' } }) }));
jest.mock('../../eventkit/useEventRole', () => ({
  useEventRole: () => ({ isOrganiser: true, canScan: true, loading: false }),
}));
jest.mock('../useEventCounts', () => ({ useEventCounts: () => ({ state: 'ready', value: undefined }) }));
jest.mock('../activity/LiveFeedTab', () => ({ LiveFeedTab: () => null }));
jest.mock('./ManualCheckIn', () => ({ ManualCheckIn: () => null }));

test.each([
  ['low', 640, false],
  ['usual', 844, true],
])('on a %s phone the figures leave room to a typed guest and the verdict', async (_, height, stay) => {
  jest.mocked(useWindowDimensions).mockReturnValue({ width: 360, height, scale: 3, fontScale: 1 });
  await renderInApp(<EventAdminPanel event={{ id: 'e' } as never} onClose={() => {}} />);
  expect(screen.getByText('Echoes')).toBeTruthy();
  await fireEvent.press(screen.getByText('Manual'));
  expect(!!screen.queryByText('Echoes')).toBe(stay);
});

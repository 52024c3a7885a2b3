/*
 * Checks that the vendor section shows cached stalls while the request is still open and replaces
 * them once it is answered.
 */
import { render, screen } from '@testing-library/react-native';
import { EventCache } from '../../data/kit/twoLevelCache';
import VendorMenuSheet from './VendorMenuSheet';

const stall = (name: string) => ({ id: 'a', name, menu_items: [] });
let arrive = (_: unknown) => {};
jest.mock('../../eventkit/useEventBroadcasts', () => ({ useEventBroadcasts: () => {} }));
jest.mock('../../core/backend/requests', () => ({
  ...jest.requireActual('../../core/backend/requests'),
  // Leaves the request pending and hands its resolver to the test, which decides when the fresh
  // list arrives.
  callRead: () =>
    new Promise((resolve) => {
      arrive = resolve;
    }),
}));

test('shows cached vendors first, then fresh ones', async () => {
  await EventCache.saveVendors('market', [stall('Mama Joy')]);
  await render(<VendorMenuSheet eventId="market" />);
  await screen.findByText('Mama Joy');
  arrive([stall('Mama Joy and Sons')]);
  await screen.findByText('Mama Joy and Sons');
});

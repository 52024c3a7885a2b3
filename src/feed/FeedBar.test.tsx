import { useGlide } from '../ui/motion/useGlide';
import { renderInApp } from '../ui/testing';
import { FeedBar } from './FeedBar';

jest.mock('../shell/identity/useIdentity', () => ({ useIdentity: () => ({ identityMode: 'public' }) }));
jest.mock('../ui/motion/useGlide', () => ({ useGlide: jest.fn() }));

test('while somebody reads, the bar leaves the phone’s clock and notch free too', async () => {
  const given = { feed: { text: '' }, section: { events: [] }, space: { width: 358, left: 16, bleed: 16 } };
  await renderInApp(<FeedBar {...(given as never as Parameters<typeof FeedBar>[0])} isOverCards isAway />);
  const bar = 40;
  const notch = 47;
  expect(jest.mocked(useGlide).mock.lastCall?.[0]).toBeLessThanOrEqual(-(notch + bar));
});

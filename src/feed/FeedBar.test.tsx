/*
 * Checks that scrolling down moves the bar up by at least its height plus the notch, read from the
 * mocked offset hook.
 */
import { useOffsetStyle } from '../ui/motion/useOffsetStyle';
import { renderInApp } from '../ui/testing';
import { FeedBar } from './FeedBar';

jest.mock('../shell/identity/useIdentity', () => ({ useIdentity: () => ({ identityMode: 'public' }) }));
jest.mock('../ui/motion/useOffsetStyle', () => ({ useOffsetStyle: jest.fn() }));

test('keeps the bar below the status bar while scrolling', async () => {
  const props = { feed: { text: '' }, section: { events: [] }, space: { width: 358, left: 16, bleed: 16 } };
  await renderInApp(
    <FeedBar {...(props as never as Parameters<typeof FeedBar>[0])} isOverCards isScrollingDown />,
  );
  const bar = 40;
  const notch = 47;
  // Up is negative, so the last offset must be -(47 + 40) = -87 or less.
  expect(jest.mocked(useOffsetStyle).mock.lastCall?.[0]).toBeLessThanOrEqual(-(notch + bar));
});

import type { FlashListRef } from '@shopify/flash-list';
import { renderHook } from '@testing-library/react-native';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { INITIAL_FILTER } from './feedFilter';
import type { Row } from './renderFeedRow';
import { useAnchoredCard } from './useAnchoredCard';

const HIGH = 500;
const VIEW = 800;

/** Renders a list in which a signed-out user taps the third card, 200 pt below the top of the viewport. */
function heldCard() {
  const cards = (ids: string) => [...ids].map((id) => ({ kind: 'card', event: { id } }) as Row);
  const scrollToOffset = jest.fn();
  const list = {
    props: { data: cards('abcde') },
    scrollToOffset,
    getLayout: (index: number) => (index < 0 ? undefined : { y: index * HIGH }),
    getFirstItemOffset: () => 100,
    getAbsoluteLastScrollOffset: () => 900,
  };
  const scroller = { current: list as unknown as FlashListRef<Row> };
  const guest = { userId: null as string | null, filter: INITIAL_FILTER };
  const { result, rerender } = renderHook(
    ({ userId, filter }: typeof guest) => useAnchoredCard(scroller, userId, filter),
    {
      initialProps: guest,
    },
  );
  result.current.hold('c');
  return {
    card: result.current,
    signedIn: () => rerender({ ...guest, userId: 'me' }),
    narrowed: () => rerender({ ...guest, filter: { ...INITIAL_FILTER, category: 'comedy' } }),
    by: result.current.listHandlers as unknown as Record<string, () => void>,
    /** Returns the scroll offset after rendering these cards. */
    drawn(ids: string) {
      list.props.data = cards(ids);
      scrollToOffset.mockClear();
      result.current.listHandlers.onCommitLayoutEffect();
      return scrollToOffset.mock.lastCall?.[0].offset;
    },
    scrolled: (y: number) =>
      result.current.onScroll({
        nativeEvent: { contentOffset: { y }, layoutMeasurement: { height: VIEW } },
      } as NativeSyntheticEvent<NativeScrollEvent>),
  };
}

test('keeps the card in place while the list changes after signing in', () => {
  const { drawn: scrollOffsetAfterRender } = heldCard();
  expect([
    scrollOffsetAfterRender('abcde'),
    scrollOffsetAfterRender('xabcde'),
    scrollOffsetAfterRender('debxyac'),
    scrollOffsetAfterRender('cab'),
  ]).toEqual([900, 1400, 2900, 0]);
});

test.each(['onWheel', 'onTouchMove', 'onScrollBeginDrag'])(
  'stops anchoring the card after %s',
  (eventName) => {
    const { by, drawn: scrollOffsetAfterRender } = heldCard();
    by[eventName]();
    expect(scrollOffsetAfterRender('xabcde')).toBeUndefined();
  },
);

test('follows keyboard scrolling, and stops when the card is off screen', () => {
  const { drawn: scrollOffsetAfterRender, scrolled } = heldCard();
  scrolled(1000);
  expect(scrollOffsetAfterRender('xabcde')).toBe(1500);
  scrolled(3000);
  expect(scrollOffsetAfterRender('abcde')).toBeUndefined();
});

test('stops anchoring the card when the filter changes', () => {
  const { drawn: scrollOffsetAfterRender, narrowed } = heldCard();
  narrowed();
  expect(scrollOffsetAfterRender('xabcde')).toBeUndefined();
});

test('stops anchoring the card some time after signing in', () => {
  jest.useFakeTimers();
  const { drawn: scrollOffsetAfterRender, signedIn } = heldCard();
  signedIn();
  jest.advanceTimersByTime(10_000);
  expect(scrollOffsetAfterRender('xabcde')).toBe(1400);
  jest.advanceTimersByTime(10_000);
  expect(scrollOffsetAfterRender('yxabcde')).toBeUndefined();
  jest.useRealTimers();
});

import type { FlashListRef } from '@shopify/flash-list';
import { renderHook } from '@testing-library/react-native';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { INITIAL_FILTER } from './feedFilter';
import type { Row } from './renderFeedRow';
import { useAnchoredCard } from './useAnchoredCard';

const HIGH = 500;
const VIEW = 800;

/** A list of cards, the third of which a guest taps: 200 below the view's upper edge. */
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
    by: result.current.listening as unknown as Record<string, () => void>,
    /** Where the list scrolls when it is drawn with these cards. */
    drawn(ids: string) {
      list.props.data = cards(ids);
      scrollToOffset.mockClear();
      result.current.listening.onCommitLayoutEffect();
      return scrollToOffset.mock.lastCall?.[0].offset;
    },
    scrolled: (y: number) =>
      result.current.onScroll({
        nativeEvent: { contentOffset: { y }, layoutMeasurement: { height: VIEW } },
      } as NativeSyntheticEvent<NativeScrollEvent>),
  };
}

test('the card that a guest signs in for stays where it is, whatever comes in above it or changes places', () => {
  const { drawn: scrollOffsetAfterRender } = heldCard();
  expect([
    scrollOffsetAfterRender('abcde'),
    scrollOffsetAfterRender('xabcde'),
    scrollOffsetAfterRender('debxyac'),
    scrollOffsetAfterRender('cab'),
  ]).toEqual([900, 1400, 2900, 0]);
});

test.each(['onWheel', 'onTouchMove', 'onScrollBeginDrag'])('nobody is pulled back after %s', (eventName) => {
  const { by, drawn: scrollOffsetAfterRender } = heldCard();
  by[eventName]();
  expect(scrollOffsetAfterRender('xabcde')).toBeUndefined();
});

test('after a scroll by keys the card stays where it is then, and out of sight it is left alone', () => {
  const { drawn: scrollOffsetAfterRender, scrolled } = heldCard();
  scrolled(1000);
  expect(scrollOffsetAfterRender('xabcde')).toBe(1500);
  scrolled(3000);
  expect(scrollOffsetAfterRender('abcde')).toBeUndefined();
});

test('another filter begins where the reader chose it, and not at the card', () => {
  const { drawn: scrollOffsetAfterRender, narrowed } = heldCard();
  narrowed();
  expect(scrollOffsetAfterRender('xabcde')).toBeUndefined();
});

test('what a member posts a while after signing in comes into view above the card', () => {
  jest.useFakeTimers();
  const { drawn: scrollOffsetAfterRender, signedIn } = heldCard();
  signedIn();
  jest.advanceTimersByTime(10_000);
  expect(scrollOffsetAfterRender('xabcde')).toBe(1400);
  jest.advanceTimersByTime(10_000);
  expect(scrollOffsetAfterRender('yxabcde')).toBeUndefined();
  jest.useRealTimers();
});

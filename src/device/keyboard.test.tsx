/*
 * Checks when `useKeepFieldVisible` scrolls, using fake measurements in place of a rendered scroll
 * view. Each case reports two layouts, because only a shrinking height makes the hook look at the
 * focused field.
 */
import { renderHook } from '@testing-library/react-native';
import { type LayoutChangeEvent, type ScrollViewInstance, TextInput, type ViewInstance } from 'react-native';
import { useKeepFieldVisible } from './keyboard';

const TOP = 100;
const layout = (height: number) => ({ nativeEvent: { layout: { height } } }) as LayoutChangeEvent;

// The field is 48 high and the gap 24, so the first case needs an offset of 500 + 48 + 24 - 300 =
// 272. The third is already scrolled by 400, which is enough.
test.each([
  ['scrolls up when covered by the keyboard', { field: 500, scrolled: 0, to: 500 + 48 + 24 - 300 }],
  ['stays when visible', { field: 100, scrolled: 0, to: null }],
  ['stays when visible after scrolling', { field: 500, scrolled: 400, to: null }],
])('focused field: %s', async (_, { field, scrolled, to }) => {
  const scrollTo = jest.fn();
  const measure = (y: number) => ({
    measureInWindow: (callback: (x: number, y: number) => void) => callback(0, y),
  });
  const scroller = { scrollTo, getNativeScrollRef: () => measure(TOP) } as unknown as ScrollViewInstance;
  const measureLayout = (_page: unknown, callback: (...at: number[]) => void) => callback(0, field, 300, 48);
  jest
    .spyOn(TextInput.State, 'currentlyFocusedInput')
    .mockReturnValue({ measureLayout } as unknown as ReturnType<
      typeof TextInput.State.currentlyFocusedInput
    >);

  const { result } = await renderHook(() => useKeepFieldVisible({ current: scroller }));
  // Scrolling moves the content up, so its top lies above the viewport's by the scrolled distance.
  result.current.innerViewRef.current = measure(TOP - scrolled) as unknown as ViewInstance;
  result.current.onLayout(layout(600));
  expect(scrollTo).not.toHaveBeenCalled();
  result.current.onLayout(layout(300));
  expect(scrollTo.mock.calls).toEqual(to === null ? [] : [[{ y: to }]]);
});

/*
 * Tests the order in which sections of a page become visible, with fake timers standing in for
 * slow loading. Each test renders the page again with changed reading flags, advances the clock by
 * hand and compares the names on screen.
 */
import { act, render, screen } from '@testing-library/react-native';
import { usePendingSection } from '../core/hooks/revealOrder';
import { RevealInOrder, RevealItem } from './RevealInOrder';
import { Text } from './Text';

/**
 * Reports itself as pending while `isReading` is true, but renders its name either way, so only
 * the reveal order can hide it.
 */
function Section({ name, isReading = false }: { name: string; isReading?: boolean }) {
  usePendingSection(isReading);
  return <Text>{name}</Text>;
}

/**
 * Every item can use position 0, because `RevealInOrder` already gives each of its children a
 * position of its own.
 */
const page = (isRead: boolean, names: string[]) => (
  <RevealInOrder>
    <RevealItem at={0}>
      <Section name="Crowd" isReading={!isRead} />
    </RevealItem>
    {names.map((name) => (
      <RevealItem key={name} at={0}>
        <Section name={name} />
      </RevealItem>
    ))}
  </RevealInOrder>
);
/**
 * Relies on `queryByText` skipping elements hidden with `display: none`, since waiting sections
 * are mounted too.
 */
const shown = () => ['Crowd', 'Follow', 'Polls', 'Gallery'].filter((name) => screen.queryByText(name));

test('reveals sections in order, and waits for a stuck one only once', async () => {
  jest.useFakeTimers({ doNotFake: ['queueMicrotask'] });
  const { rerender } = await render(page(false, ['Follow']));
  expect(shown()).toEqual(['Crowd']);
  await act(async () => rerender(page(true, ['Follow'])));
  expect(shown()).toEqual(['Crowd', 'Follow']);

  await rerender(page(false, ['Follow', 'Polls']));
  // Crowd is reading again, but Follow was already revealed and must not disappear; only the new
  // Polls waits.
  expect(shown()).toEqual(['Crowd', 'Follow']);
  await act(async () => void jest.advanceTimersByTime(5000));
  expect(shown()).toEqual(['Crowd', 'Follow', 'Polls']);
  // A section that is added later, as the user scrolls.
  await rerender(page(false, ['Follow', 'Polls', 'Gallery']));
  // Crowd is still reading and no time has passed: the wait that ended above isn't repeated for
  // Gallery.
  expect(shown()).toEqual(['Crowd', 'Follow', 'Polls', 'Gallery']);
  jest.useRealTimers();
});

test('a slow section keeps its place while others still load', async () => {
  jest.useFakeTimers({ doNotFake: ['queueMicrotask'] });
  const at = (isRead: boolean, isNextRead: boolean) => (
    <RevealInOrder>
      <RevealItem at={0}>
        <Section name="Crowd" isReading={!isRead} />
      </RevealItem>
      <RevealItem at={0}>
        <Section name="Follow" isReading={!isNextRead} />
      </RevealItem>
      <RevealItem at={0}>
        <Section name="Polls" />
      </RevealItem>
    </RevealInOrder>
  );
  const { rerender } = await render(at(false, false));
  const pass = (ms: number) => act(async () => void jest.advanceTimersByTime(ms));
  await pass(4000);
  await rerender(at(false, true));
  await pass(3000);
  // 7000 ms have passed in total, more than the 5000 that were enough above, but only 3000 since
  // Follow finished. Crowd still holds back the others.
  expect(shown()).toEqual(['Crowd']);
  await act(async () => rerender(at(true, true)));
  expect(shown()).toEqual(['Crowd', 'Follow', 'Polls']);
  jest.useRealTimers();
});

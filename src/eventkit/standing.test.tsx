import { act, renderHook } from '@testing-library/react-native';
import type { Event } from '../data/records';
import { eventStore, useIsEventListed } from './eventStore';

const braai = { id: 'braai', author_id: 'thabo', status: 'published', event_date: '2027-03-07', lat: -26.2 };
const learn = (row: object, askedAt?: number) => eventStore.learn([{ ...braai, ...row } as Event], askedAt);

test('lists exclude inactive events and blocked hosts despite outdated responses', () => {
  const { result } = renderHook(useIsEventListed);
  const isListed = () => result.current(braai);
  const before = Date.now() - 1000;
  const updates: [() => void, boolean][] = [
    [() => learn({}), true],
    [() => learn({ status: 'cancelled' }), false],
    [() => learn({}, before), false],
    [() => learn({}), true],
    [() => eventStore.learn([{ id: 'braai', status: 'deleted' } as Event]), false],
    [() => learn({}), true],
    [() => eventStore.block('thabo', true), false],
    [() => eventStore.block('thabo', false), true],
  ];
  for (const [applyUpdate, expected] of updates) {
    act(applyUpdate);
    expect(isListed()).toBe(expected);
  }
  expect(result.current({ id: 'unheard of', auto_hidden: true })).toBe(false);
});

test.each<[string, object, boolean]>([
  ['new date', { event_date: '2027-03-08' }, true],
  ['new location', { lat: -25.7 }, true],
  ['same position as a string', { lat: '-26.2' }, false],
  ['new vibe', { vibe_count: 9 }, false],
  ['row without a date', { event_date: undefined }, false],
])('detects whether an event has moved: %s', (_, row, hasMoved) => {
  learn({});
  const movedIds: string[] = [];
  eventStore.watchMoves(({ id }) => movedIds.push(id));
  learn(row);
  expect(movedIds).toEqual(hasMoved ? ['braai'] : []);
});

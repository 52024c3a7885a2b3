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
  ['another day', { event_date: '2027-03-08' }, true],
  ['another place', { lat: -25.7 }, true],
  ['the same place in words', { lat: '-26.2' }, false],
  ['a vibe more', { vibe_count: 9 }, false],
  ['nothing about its time', { event_date: undefined }, false],
])('detects whether an event has moved: %s', (_, row, hasMoved) => {
  learn({});
  const movedIds: string[] = [];
  eventStore.watchMoves(({ id }) => movedIds.push(id));
  learn(row);
  expect(movedIds).toEqual(hasMoved ? ['braai'] : []);
});

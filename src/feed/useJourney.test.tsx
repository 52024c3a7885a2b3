import { act, renderHook, waitFor } from '@testing-library/react-native';
import { addDays, localDay } from '../core/time/time';
import type { Event } from '../data/records';
import { useJourney } from './useJourney';

const event = (id: string) => ({ id, title: id, event_date: addDays(localDay(), 2) }) as Event;

test("moves a guest's journey to their new account and no other", async () => {
  const { result, rerender } = renderHook(({ who }: { who: string | null }) => useJourney(who), {
    initialProps: { who: 'thandi' as string | null },
  });
  const pinned = (...ids: string[]) =>
    waitFor(() => expect(result.current.pinned.map(({ id }) => id)).toEqual(ids));
  const pin = (id: string) => act(async () => void result.current.toggle(event(id)));
  await pin('Piano');
  await pin('Jazz');
  for (const [who, ...ids] of [[null], ['sipho'], [null]] as [string | null, ...string[]][]) {
    rerender({ who });
    await pinned(...ids);
  }
  await pin('Jazz');
  await pin('Market');
  rerender({ who: 'thandi' });
  await pinned('Piano', 'Jazz', 'Market');
  rerender({ who: 'sipho' });
  await pinned();
});

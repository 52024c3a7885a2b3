import { act, renderHook } from '@testing-library/react-native';
import { FeedManager } from '../data/events/feeds/feedManager';
import { RealtimeManager } from '../data/kit/realtimeManager';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';
import { useLiveEvents } from './liveEvents';

test('an event that is back names its host again where only its ticket was read', async () => {
  const feed = jest.spyOn(RealtimeManager, 'subscribeToFeed').mockReturnValue(() => {});
  const night = { id: 'night', title: 'Kwela', status: 'published', author_id: 'thabo' };
  const profiles = { id: 'thabo', username: 'thabo' };
  const read = jest.spyOn(FeedManager, 'fetchSingle').mockResolvedValue({ ...night, profiles } as Event);
  await renderHook(() => useLiveEvents({ onMissed: () => {} }));
  const onUpdate = feed.mock.lastCall![1]!;
  eventStore.learn([{ ...night, auto_hidden: true } as Event]);
  await act(async () => onUpdate({ ...night, auto_hidden: false } as Event));
  expect(eventStore.event('night')).toMatchObject({ auto_hidden: false, profiles });
  // What was never held back comes whole.
  await act(async () => onUpdate({ ...night, auto_hidden: false, title: 'Kwela!' } as Event));
  expect(read).toHaveBeenCalledTimes(1);
});

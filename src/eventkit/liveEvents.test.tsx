import { act, renderHook } from '@testing-library/react-native';
import { FeedManager } from '../data/events/feeds/feedManager';
import { RealtimeManager } from '../data/kit/realtimeManager';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';
import { useLiveEvents } from './liveEvents';

test('refetches the host when an event is no longer suspended', async () => {
  const feed = jest.spyOn(RealtimeManager, 'subscribeToFeed').mockReturnValue(() => {});
  const night = { id: 'night', title: 'Kwela', status: 'published', author_id: 'thabo' };
  const profiles = { id: 'thabo', username: 'thabo' };
  const read = jest.spyOn(FeedManager, 'fetchSingle').mockResolvedValue({ ...night, profiles } as Event);
  await renderHook(() => useLiveEvents({ onMissed: () => {} }));
  const onUpdate = feed.mock.lastCall![1]!;
  eventStore.learn([{ ...night, auto_hidden: true } as Event]);
  await act(async () => onUpdate({ ...night, auto_hidden: false } as Event));
  expect(eventStore.event('night')).toMatchObject({ auto_hidden: false, profiles });
  // An event that was never suspended arrives with all fields.
  await act(async () => onUpdate({ ...night, auto_hidden: false, title: 'Kwela!' } as Event));
  expect(read).toHaveBeenCalledTimes(1);
});

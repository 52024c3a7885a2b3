import { useFeedShared } from '../feedContext';
import type { FeedPeople } from '../people';
import { StoriesRow } from '../stories/StoriesRow';

/** What people tell today, between the feed's cards. */
export default function Stories({ people }: { people: FeedPeople | null }) {
  const { space } = useFeedShared();
  return <StoriesRow given={people?.stories ?? null} bleed={space.bleed} />;
}

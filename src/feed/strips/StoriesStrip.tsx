import { useFeedContext } from '../feedContext';
import type { FeedPeopleData } from '../feedPeople';
import { StoriesRow } from '../stories/StoriesRow';

export default function StoriesStrip({ people }: { people: FeedPeopleData | null }) {
  const { space } = useFeedContext();
  return <StoriesRow preloadedRings={people?.stories ?? null} bleed={space.bleed} />;
}

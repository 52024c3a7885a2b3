import type { FeedSection } from '../../shell/slots';
import { useFeedShared } from '../feedContext';
import type { FeedPeople } from '../people';
import { StoriesRow } from '../stories/StoriesRow';

interface StoriesProps {
  section: FeedSection;
  people: FeedPeople | null;
}

/** What people tell today, between the feed's cards. */
export default function Stories({ section, people }: StoriesProps) {
  const { space } = useFeedShared();
  return (
    <StoriesRow given={people?.stories ?? null} bleed={space.bleed} onAuthRequired={section.onAuthRequired} />
  );
}

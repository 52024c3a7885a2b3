import type { FeedSection } from '../../shell/slots';
import { useFeedShared } from '../feedContext';
import { StoriesRow } from '../stories/StoriesRow';
import type { StoryRing } from '../stories/stories';

interface StoriesProps {
  section: FeedSection;
  people: { stories: readonly StoryRing[] } | null;
}

/** What people tell today, between the feed's cards. */
export default function Stories({ section, people }: StoriesProps) {
  const { space } = useFeedShared();
  return (
    <StoriesRow given={people?.stories ?? null} bleed={space.bleed} onAuthRequired={section.onAuthRequired} />
  );
}

import { pluralize } from '../../core/text/numbers';
import { useRead } from '../../data/kit/useRead';
import { GUTTER, SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';
import { Rail } from '../../ui/Rail';
import { ExploreBlock } from './ExploreSectionBlock';
import { useExploreContext } from './exploreContext';
import { fetchTrendingHashtags } from './hashtags';

/** Popular hashtags of this week's reels; a tap searches for one. */
export function TrendingHashtags({ onSelect }: { onSelect: (tag: string) => void }) {
  const { refreshKey } = useExploreContext();
  const { value = [] } = useRead('tags', fetchTrendingHashtags, String(refreshKey));
  if (!value.length) return null;
  return (
    <ExploreBlock title="Trending Tags">
      <Rail label="Trending tags" bleed={GUTTER} gap={SPACING.sm}>
        {value.map(({ tag, count }) => (
          <Pill
            key={tag}
            label={`${tag}  ${count}`}
            accessibilityLabel={`${tag}, ${pluralize(count, 'reel')}`}
            onPress={() => onSelect(tag)}
          />
        ))}
      </Rail>
    </ExploreBlock>
  );
}

import { counted } from '../../core/text/grouped';
import { useRead } from '../../data/kit/useRead';
import { GUTTER, SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';
import { Rail } from '../../ui/Rail';
import { Block } from './Block';
import { useExploreShared } from './exploreContext';
import { fetchTrendingTags } from './hashtags';

/** What reels are about this week; a tap looks for it. */
export function TrendingTags({ onSelect }: { onSelect: (tag: string) => void }) {
  const { turn } = useExploreShared();
  const { value = [] } = useRead('tags', fetchTrendingTags, String(turn));
  if (!value.length) return null;
  return (
    <Block title="Trending Tags">
      <Rail label="Trending tags" bleed={GUTTER} gap={SPACING.sm}>
        {value.map(({ tag, count }) => (
          <Pill
            key={tag}
            label={`${tag}  ${count}`}
            accessibilityLabel={`${tag}, ${counted(count, 'reel')}`}
            onPress={() => onSelect(tag)}
          />
        ))}
      </Rail>
    </Block>
  );
}

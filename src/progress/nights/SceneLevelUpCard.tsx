import { StyleSheet } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { readTrendingVenues } from '../../data/progress/pastTouchDowns';
import type { ProfileSlotProps } from '../../shell/slots';
import { AchievementRow } from '../../ui/AchievementRow';
import { Text } from '../../ui/Text';
import { detectSceneLevelUp } from './levelUp';
import { buildVibePassport } from './passport';
import { usePastTouchDowns } from './usePastTouchDowns';

const MAX_NAME_LENGTH = 40;

/** Truncates long venue names, which would fill the card. */
function truncateName(name: string) {
  const characters = [...name.trim()];
  return characters.length > MAX_NAME_LENGTH
    ? `${characters.slice(0, MAX_NAME_LENGTH).join('').trim()}…`
    : name.trim();
}

/** Tells the user that a venue they visit regularly is trending. */
export default function SceneLevelUpCard(slotProps: ProfileSlotProps) {
  const nights = usePastTouchDowns(slotProps);
  const { value: trending } = useRead('trending venues', readTrendingVenues, String(slotProps.refreshKey));
  const [first, ...otherVenues] = detectSceneLevelUp(buildVibePassport(nights).regulars, trending);
  if (!first) return null;
  const more = otherVenues.length;
  return (
    <AchievementRow label="Your scene" emoji="📈" title="You leveled the scene up">
      <Text variant="caption">
        <Text variant="caption" style={styles.venue}>
          {truncateName(first.venue)}
        </Text>
        {` is trending right now — and you've Touched Down there ${first.visits}×.`}
      </Text>
      {more > 0 && (
        <Text variant="caption">{`+${more} more of your spots ${more === 1 ? 'is' : 'are'} heating up`}</Text>
      )}
    </AchievementRow>
  );
}

const styles = StyleSheet.create({ venue: { fontWeight: '800' } });

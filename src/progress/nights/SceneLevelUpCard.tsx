import { StyleSheet } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { readTrendingVenues } from '../../data/progress/nights';
import type { OwnSection } from '../../shell/slots';
import { ProgressRow } from '../../ui/ProgressRow';
import { Text } from '../../ui/Text';
import { detectSceneLevelUp } from './levelUp';
import { buildVibePassport } from './passport';
import { useNights } from './useNights';

const LONGEST = 40;

/** A venue's name may fill the card. */
function shorter(name: string) {
  const letters = [...name.trim()];
  return letters.length > LONGEST ? `${letters.slice(0, LONGEST).join('').trim()}…` : name.trim();
}

/** Tells a regular that everybody talks about their place. */
export default function SceneLevelUpCard(given: OwnSection) {
  const nights = useNights(given);
  const { value: trending } = useRead('trending venues', readTrendingVenues, String(given.turn));
  const [first, ...others] = detectSceneLevelUp(buildVibePassport(nights).regulars, trending);
  if (!first) return null;
  const more = others.length;
  return (
    <ProgressRow label="Your scene" emoji="📈" title="You leveled the scene up">
      <Text variant="caption">
        <Text variant="caption" style={styles.venue}>
          {shorter(first.venue)}
        </Text>
        {` is trending right now — and you've Touched Down there ${first.visits}×.`}
      </Text>
      {more > 0 && (
        <Text variant="caption">{`+${more} more of your spots ${more === 1 ? 'is' : 'are'} heating up`}</Text>
      )}
    </ProgressRow>
  );
}

const styles = StyleSheet.create({ venue: { fontWeight: '800' } });

// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { alpha, MAX_LIST_FONT_SCALE, useColors } from '../../theme';
import { gradient } from '../../ui/gradient';
import { Text } from '../../ui/Text';
import { Crest } from './Crest';
import { describeMatch } from './describeMatch';
import { kickoffLabel } from './kickoffLabel';
import type { MatchCard, MatchCardTeam } from './parseMatchCard';
import { DEFAULT_AWAY_COLOR, DEFAULT_HOME_COLOR, teamColor } from './teamColor';

export type MatchVersusProps = {
  match: MatchCard;
  height?: number;
  /** Fills the parent. `height` still determines the size of the crests. */
  fillsHeight?: boolean;
  showNames?: boolean;
  /** Space reserved at the bottom for other content. */
  bottomSpace?: number;
};

const BACKGROUND_COLOR = '#0b0e0f';
const MAX_CREST_SIZE = 84;

/** Shows two teams with the score or the time until kick-off. */
export function MatchVersus({
  match,
  height = 150,
  fillsHeight,
  showNames = true,
  bottomSpace = 0,
}: MatchVersusProps) {
  const colors = useColors();
  const kickoffText = useNow((now) => kickoffLabel(match?.scheduled_at, now));
  if (!match?.home || !match.away) return null;
  const home = teamColor(match.home, DEFAULT_HOME_COLOR);
  const away = teamColor(match.away, DEFAULT_AWAY_COLOR);
  const crest = Math.min(Math.round(height * 0.42), MAX_CREST_SIZE);
  const { pill, score, penalties, kickoff, spoken } = describeMatch(match, kickoffText);
  const live = pill === 'LIVE';
  return (
    <View
      accessible
      role="img"
      aria-label={spoken}
      style={[
        styles.card,
        { height: fillsHeight ? '100%' : height, paddingBottom: bottomSpace },
        gradient(`linear-gradient(90deg, ${alpha(home, 0.32)}, rgba(0,0,0,0.2) 50%, ${alpha(away, 0.32)})`),
      ]}
    >
      <MatchSide team={match.home} color={home} size={crest} hasName={showNames} />
      <View style={styles.middle}>
        {!!pill && (
          <View style={[styles.pill, { backgroundColor: live ? colors.dangerSolid : 'rgba(0,0,0,0.5)' }]}>
            {live && <View style={styles.dot} />}
            <Text variant="over" color={live ? '#ffffff' : 'rgba(255,255,255,0.75)'}>
              {pill}
            </Text>
          </View>
        )}
        {score ? (
          <Text variant="number" color="#ffffff" style={styles.score}>
            {score}
          </Text>
        ) : (
          <View style={styles.versus}>
            <Text variant="label" color="#ffffff" style={styles.heavy}>
              VS
            </Text>
          </View>
        )}
        {!!(penalties ?? kickoff) && (
          <Text variant="small" color="rgba(255,255,255,0.8)" numberOfLines={1}>
            {penalties ?? kickoff}
          </Text>
        )}
      </View>
      <MatchSide team={match.away} color={away} size={crest} hasName={showNames} />
    </View>
  );
}

export default MatchVersus;

function MatchSide({
  team,
  color,
  size,
  hasName,
}: {
  team: MatchCardTeam;
  color: string;
  size: number;
  hasName: boolean;
}) {
  return (
    <View style={[styles.side, { maxWidth: 2 * size }]}>
      <Crest team={team} size={size} color={color} isOnDark />
      {hasName && !!team.name && (
        <Text
          variant={size < MAX_CREST_SIZE ? 'small' : 'label'}
          color="#ffffff"
          numberOfLines={2}
          maxFontSizeMultiplier={MAX_LIST_FONT_SCALE}
          center
          style={[styles.heavy, styles.name]}
        >
          {team.name}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    width: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 12,
    overflow: 'hidden',
    backgroundColor: BACKGROUND_COLOR,
  },
  side: { flex: 1, alignItems: 'center', gap: 6 },
  // Keeps both crests at the same height, even if one name wraps.
  name: { minHeight: 32, letterSpacing: 0 },
  middle: { alignItems: 'center', gap: 6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 24,
    paddingHorizontal: 10,
    borderRadius: 8,
  },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: '#ffffff' },
  score: { fontSize: 22, lineHeight: 28 },
  versus: {
    width: 38,
    height: 38,
    borderRadius: 19,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.3)',
    backgroundColor: 'rgba(0,0,0,0.5)',
    alignItems: 'center',
    justifyContent: 'center',
  },
  heavy: { fontWeight: '900' },
});

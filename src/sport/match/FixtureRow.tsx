import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { isSame } from '../../core/isSame';
import type { SportMatch } from '../../data/sport/matches';
import { Crest } from '../../eventkit/matchCard/Crest';
import { alpha, GUTTER, RADIUS, type Roles, SPACING, useRoles } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { STATUS_WORDS, sidesOf } from './rounds';
import { shortName } from './tableText';

const FIXTURE_HEIGHT = 82;
const CREST = 30;

/** A word that is wider than its column would break in the middle: nine letters fit in full size. */
const fitting = (name: string) => {
  const longest = Math.max(...name.split(/\s+/).map(({ length }) => length));
  return { fontSize: Math.max(10, Math.min(14, Math.floor((14 * 9) / longest))) };
};

const statusColor = (roles: Roles, status: string) =>
  status === 'completed'
    ? roles.ink(roles.success)
    : status === 'postponed'
      ? roles.ink(roles.warning)
      : roles.muted;

interface FixtureRowProps {
  match: SportMatch;
  /** The line above the first of a round would be one too many. */
  isFirst: boolean;
  /** Beside the table there is room for short names. */
  isShort?: boolean;
  onOpen: (id: string) => void;
}

function Drawn({ match, isFirst, isShort, onOpen }: FixtureRowProps) {
  const roles = useRoles();
  const { home_score, away_score, status } = match;
  const [home, away] = sidesOf(match);
  const isLive = status === 'live';
  const shown = (team: SportMatch['home_team'], name: string) =>
    isShort && team ? shortName(name, team.short_name) : name;
  const word = STATUS_WORDS[status] ?? status;
  const score = `${home_score ?? '–'} : ${away_score ?? '–'}`;
  return (
    <View role="listitem">
      <PressableScale
        scaleTo={0.98}
        accessibilityLabel={`${home} ${score} ${away}, ${word}. Update score`}
        onPress={() => onOpen(match.id)}
        style={[
          isShort ? styles.short : styles.row,
          isLive && { backgroundColor: alpha(roles.danger, 0.09) },
        ]}
      >
        <View
          style={[styles.content, !isFirst && !isLive && { borderTopWidth: 1, borderTopColor: roles.line }]}
        >
          <Text
            variant="row"
            numberOfLines={isShort ? 1 : 3}
            style={[styles.name, styles.home, !isShort && fitting(home)]}
          >
            {shown(match.home_team, home)}
          </Text>
          <Crest team={match.home_team ?? { name: home }} size={CREST} />
          <View style={[styles.middle, isShort && styles.narrow]}>
            <Text
              variant="number"
              style={styles.score}
              numberOfLines={1}
              color={home_score === null ? 'muted' : 'text'}
            >
              {home_score ?? '–'}
              <Text variant="number" color="muted" style={styles.colon}>
                {' : '}
              </Text>
              {away_score ?? '–'}
            </Text>
            {isLive ? (
              <View style={[styles.live, { backgroundColor: roles.dangerSolid }]}>
                <View style={styles.dot} />
                <Text variant="over" color="#ffffff">
                  LIVE
                </Text>
              </View>
            ) : (
              <Text variant="over" color={statusColor(roles, status)} style={isShort && styles.close}>
                {word}
              </Text>
            )}
          </View>
          <Crest team={match.away_team ?? { name: away }} size={CREST} />
          <Text
            variant="row"
            numberOfLines={isShort ? 1 : 3}
            style={[styles.name, !isShort && fitting(away)]}
          >
            {shown(match.away_team, away)}
          </Text>
        </View>
      </PressableScale>
    </View>
  );
}

/** One fixture: the whole row opens its score. */
export const FixtureRow = memo(
  Drawn,
  (a, b) => a.isFirst === b.isFirst && a.isShort === b.isShort && isSame(a.match, b.match),
);

const styles = StyleSheet.create({
  row: { marginHorizontal: -GUTTER, paddingHorizontal: GUTTER },
  short: { borderRadius: RADIUS.badge },
  content: {
    minHeight: FIXTURE_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
  },
  name: { flex: 1, minWidth: 0, fontSize: 14, lineHeight: 18, letterSpacing: 0 },
  home: { textAlign: 'right' },
  middle: { minWidth: 82, alignItems: 'center', gap: 4 },
  narrow: { minWidth: 68, marginHorizontal: -3 },
  close: { letterSpacing: 0 },
  score: { fontSize: 24, lineHeight: 28 },
  colon: { fontWeight: '500' },
  live: {
    height: 20,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 8,
    borderRadius: 6,
  },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#ffffff' },
});

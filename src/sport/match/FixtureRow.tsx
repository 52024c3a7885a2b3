/*
 * Draws one fixture as a pressable row: home name, crest, score with status, crest, away name. The
 * names come from sideNamesOf, and the layout has a full form with wrapping names and a short form
 * with single-line names for narrow panes. A press hands the match id to the caller, which decides
 * what to open. The exported component is memoized by the content of the match, so a reload that
 * yields equal data doesn't draw the row again.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { isEqual } from '../../core/isEqual';
import type { SportMatch } from '../../data/sport/matches';
import { Crest } from '../../eventkit/matchCard/Crest';
import { alpha, type Colors, GUTTER, RADIUS, SPACING, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { MATCH_STATUS_LABELS, sideNamesOf } from './matchRounds';
import { shortTeamName } from './standingsTable';

/**
 * Used as a minimum height, so a name that wraps to three lines can still make the row taller.
 */
const FIXTURE_HEIGHT = 82;
const CREST_SIZE = 30;

/**
 * Returns a smaller font size for long words, which would break in the middle. Nine letters fit at full size.
 */
const nameTextStyle = (name: string) => {
  // The longest single word counts, not the whole name, because lines can break at spaces. An
  // empty name gives 0 here; the division then yields Infinity and the upper limit brings the size
  // back to 14.
  const longest = Math.max(...name.split(/\s+/).map(({ length }) => length));
  // 14 * 9 is 126, shared among the letters of the longest word. Nine letters give 14, ten give
  // 12.6 and so 12, and from twelve letters on the lower limit of 10 applies.
  return { fontSize: Math.max(10, Math.min(14, Math.floor((14 * 9) / longest))) };
};

/**
 * A live match doesn't get its color here, since the row shows a solid badge in place of the
 * status text.
 */
const statusColor = (colors: Colors, status: string) =>
  status === 'completed'
    ? colors.ink(colors.success)
    : status === 'postponed'
      ? colors.ink(colors.warning)
      : colors.muted;

interface FixtureRowProps {
  match: SportMatch;
  /** The first match of a round has no separator above. */
  isFirst: boolean;
  /** Uses short team names, for the layout next to the table. */
  isShort?: boolean;
  /**
   * The memo comparison below leaves this function out, so a row may keep an earlier one. Pass a
   * function that stays valid across renders, such as the state setter that FixturesTab uses.
   */
  onOpen: (id: string) => void;
}

function FixtureRowContent({ match, isFirst, isShort, onOpen }: FixtureRowProps) {
  const colors = useColors();
  const { home_score, away_score, status } = match;
  const [home, away] = sideNamesOf(match);
  const isLive = status === 'live';
  // The short form needs the team record; a side without one keeps the name from sideNamesOf.
  const displayName = (team: SportMatch['home_team'], name: string) =>
    isShort && team ? shortTeamName(name, team.short_name) : name;
  // A status without a label is shown as its raw value.
  const statusLabel = MATCH_STATUS_LABELS[status] ?? status;
  // This string serves the accessibility label; the visible score is built separately so that the
  // colon can have its own style. A missing score becomes a dash, while 0 stays 0.
  const score = `${home_score ?? '–'} : ${away_score ?? '–'}`;
  return (
    <View role="listitem">
      <PressableScale
        scaleTo={0.98}
        accessibilityLabel={`${home} ${score} ${away}, ${statusLabel}. Update score`}
        onPress={() => onOpen(match.id)}
        style={[
          isShort ? styles.short : styles.row,
          isLive && { backgroundColor: alpha(colors.danger, 0.09) },
        ]}
      >
        <View
          style={[styles.content, !isFirst && !isLive && { borderTopWidth: 1, borderTopColor: colors.line }]}
        >
          <Text
            variant="row"
            numberOfLines={isShort ? 1 : 3}
            style={[styles.name, styles.home, !isShort && nameTextStyle(home)]}
          >
            {displayName(match.home_team, home)}
          </Text>
          <Crest team={match.home_team ?? { name: home }} size={CREST_SIZE} />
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
              <View style={[styles.live, { backgroundColor: colors.dangerSolid }]}>
                <View style={styles.dot} />
                <Text variant="over" color="#ffffff">
                  LIVE
                </Text>
              </View>
            ) : (
              <Text variant="over" color={statusColor(colors, status)} style={isShort && styles.close}>
                {statusLabel}
              </Text>
            )}
          </View>
          <Crest team={match.away_team ?? { name: away }} size={CREST_SIZE} />
          <Text
            variant="row"
            numberOfLines={isShort ? 1 : 3}
            style={[styles.name, !isShort && nameTextStyle(away)]}
          >
            {displayName(match.away_team, away)}
          </Text>
        </View>
      </PressableScale>
    </View>
  );
}

/** Match row; a tap opens the score form. */
export const FixtureRow = memo(
  FixtureRowContent,
  (a, b) => a.isFirst === b.isFirst && a.isShort === b.isShort && isEqual(a.match, b.match),
);

/**
 * In the full row the negative margin and the equal padding cancel out: the content stays aligned
 * with the page while the tint of a live match reaches through the gutter.
 */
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

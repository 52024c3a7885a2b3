/*
 * Draws one line of the league table: rank, crest with name, then one figure for each entry in
 * `columns`. Column widths and texts come from the helpers in `standingsTable`, while the exported
 * base styles are kept apart from the row's own. Figures line up between rows only if they all get
 * the same `columns` and `layout`.
 */
import { StyleSheet, View } from 'react-native';
import type { LeagueTableRow } from '../../data/sport/sportData';
import { Crest } from '../../eventkit/matchCard/Crest';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import {
  columnWidthOf,
  isSecondaryColumn,
  shortTeamName,
  standingsCellText,
  type TableLayout,
} from './standingsTable';

interface StandingRowProps {
  standing: LeagueTableRow;
  /**
   * Passed in by the caller, not read from `standing`; ranks 1 to 3 are highlighted.
   */
  rank: number;
  /**
   * Labels double as React keys, so they must be distinct.
   */
  columns: string[];
  layout: TableLayout;
}

export function StandingRow({ standing, rank, columns, layout }: StandingRowProps) {
  const colors = useColors();
  const team = standing.sport_teams;
  // `||` also skips an empty `team_name`, then tries the joined team and ends with a dash.
  const name = standing.team_name || team?.name || '—';
  // The cell's label carries the full name even when the text is cut: "Eastside" without a short
  // name shows as "EAS".
  return (
    <View role="row" style={[standingsTableStyles.line, styles.tall, { borderTopColor: colors.line }]}>
      <Text
        variant="row"
        role="cell"
        color={rank <= 3 ? 'primaryInk' : 'muted'}
        style={standingsTableStyles.rank}
      >
        {rank}
      </Text>
      <View role="cell" aria-label={name} style={standingsTableStyles.team}>
        <Crest team={team ?? { name }} size={layout.isCompact ? 20 : 26} />
        <Text
          variant={layout.hasFullNames ? 'label' : 'small'}
          color="text"
          numberOfLines={1}
          style={styles.name}
        >
          {layout.hasFullNames ? name : shortTeamName(name, team?.short_name)}
        </Text>
      </View>
      {columns.map((column) => {
        // The match is exact, so "Pts" gets the accent and heavier figures, while "P" is a muted
        // secondary column.
        const isPoints = column === 'Pts';
        return (
          <Text
            key={column}
            variant={layout.isCompact ? 'small' : 'caption'}
            role="cell"
            color={isPoints ? 'primaryInk' : isSecondaryColumn(column) ? 'muted' : 'text'}
            style={[
              standingsTableStyles.figure,
              { width: columnWidthOf(column, layout) },
              isPoints && styles.points,
            ]}
          >
            {standingsCellText(standing, column)}
          </Text>
        );
      })}
    </View>
  );
}

/** Shared by the table's header and rows. */
export const standingsTableStyles = StyleSheet.create({
  line: { minHeight: 36, flexDirection: 'row', alignItems: 'center' },
  rank: { width: 18 },
  team: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 5 },
  figure: { textAlign: 'right', fontVariant: ['tabular-nums'], letterSpacing: -0.3 },
});

/**
 * `flexShrink` on the name, together with `minWidth: 0` on the team cell, lets a long name be
 * truncated instead of pushing the figures aside.
 */
const styles = StyleSheet.create({
  tall: { minHeight: 52, borderTopWidth: 1 },
  name: { flexShrink: 1, fontWeight: '800', letterSpacing: 0 },
  points: { fontSize: 16, lineHeight: 20, fontWeight: '900' },
});

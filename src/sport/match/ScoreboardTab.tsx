/*
 * Draws the standings as a table whose columns come from the sport's settings, with a button that
 * has the standings computed anew. The measured width and the number of columns give one layout,
 * which the header cells and each StandingRow share so that the figures line up under their
 * headings. The rows come from the table in the shared match day state; after a recalculation that
 * table is reloaded and not changed here.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { TableManager } from '../../data/sport/sportData';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { MatchTabHeader } from './MatchTabHeader';
import { participantNoun } from './matchRounds';
import { StandingRow, standingsTableStyles } from './StandingRow';
import { columnWidthOf, DEFAULT_STANDINGS_COLUMNS, tableLayoutOf } from './standingsTable';
import type { MatchDayTabProps } from './useMatchDay';

/** Standings table with the columns of the sport. */
export function ScoreboardTab({ day }: MatchDayTabProps) {
  const colors = useColors();
  const { event, meta, table } = day;
  // Is 0 until onLayout has run, so the first layout is worked out without the real width.
  const [width, setWidth] = useState(0);
  const [isRecalculating, setRecalculating] = useState(false);
  // The defaults apply when the sport defines no columns. An empty array counts as defined and
  // gives a table with rank and participant alone.
  const columns = meta.table_columns ?? DEFAULT_STANDINGS_COLUMNS;
  const layout = tableLayoutOf(width, columns.length);
  // The order is taken as it arrives, and the rank is the position in it: the third entry gets
  // rank 3 even if its points equal those of the second.
  const standings = table.value ?? [];

  // The reload has to wait for recompute to finish; started earlier, it could bring back the old
  // figures.
  const recalculate = async () => {
    setRecalculating(true);
    try {
      await TableManager.recompute(event.id);
      showToast('Table recalculated', 'success');
      table.reload();
    } catch (error) {
      // The rows on screen stay as they are after a failure, since the reload is skipped.
      showToast(messageOf(error) || 'Could not recalculate the table. Try again.', 'error');
    } finally {
      // Needed on both paths, otherwise the button would stay busy after an error.
      setRecalculating(false);
    }
  };

  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <MatchTabHeader title="League Table">
        <Button
          kind="smallQuiet"
          icon="refresh-cw"
          label="Recalc"
          busy={isRecalculating}
          onPress={() => void recalculate()}
        />
      </MatchTabHeader>
      <View
        role="table"
        aria-label="League Table"
        style={[styles.table, { borderColor: colors.edge, backgroundColor: colors.surface }]}
      >
        <View role="row" style={standingsTableStyles.line}>
          <Text variant="small" role="columnheader" style={standingsTableStyles.rank}>
            #
          </Text>
          <Text variant="small" role="columnheader" style={standingsTableStyles.team}>
            {participantNoun(meta)}
          </Text>
          {columns.map((column) => (
            <Text
              key={column}
              variant="small"
              role="columnheader"
              color={column === 'Pts' ? 'text' : 'muted'}
              style={[standingsTableStyles.figure, { width: columnWidthOf(column, layout) }]}
            >
              {column}
            </Text>
          ))}
        </View>
        <ListStates state={table.state} label="League Table" onRetry={table.reload} empty="No table data yet">
          {standings.map((standing, index) => (
            <StandingRow
              key={standing.id}
              standing={standing}
              rank={index + 1}
              columns={columns}
              layout={layout}
            />
          ))}
        </ListStates>
      </View>
    </View>
  );
}

/**
 * Hidden overflow keeps the rows within the rounded border.
 */
const styles = StyleSheet.create({
  table: { borderWidth: 1, borderRadius: RADIUS.glass, paddingHorizontal: SPACING.sm, overflow: 'hidden' },
});

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { TableManager } from '../../data/sport/sportData';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { nounOf } from './rounds';
import { StandingRow, tableStyles } from './StandingRow';
import { TabHead } from './TabHead';
import { fitOf, USUAL_COLUMNS, widthOf } from './tableText';
import type { OfMatchDay } from './useMatchDay';

/** How the teams stand, in the columns of their sport. */
export function ScoreboardTab({ day }: OfMatchDay) {
  const roles = useRoles();
  const { event, meta, table } = day;
  const [width, setWidth] = useState(0);
  const [isCounting, setCounting] = useState(false);
  const columns = meta.table_columns ?? USUAL_COLUMNS;
  const fit = fitOf(width, columns.length);
  const lines = table.value ?? [];

  const recalculate = async () => {
    setCounting(true);
    try {
      await TableManager.recompute(event.id);
      tell('Table recalculated', 'success');
      table.reload();
    } catch (error) {
      tell(messageOf(error) || 'Could not recalculate the table. Try again.', 'error');
    } finally {
      setCounting(false);
    }
  };

  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <TabHead title="League Table">
        <Button
          kind="smallQuiet"
          icon="refresh-cw"
          label="Recalc"
          busy={isCounting}
          onPress={() => void recalculate()}
        />
      </TabHead>
      <View
        role="table"
        aria-label="League Table"
        style={[styles.table, { borderColor: roles.edge, backgroundColor: roles.surface }]}
      >
        <View role="row" style={tableStyles.line}>
          <Text variant="small" role="columnheader" style={tableStyles.rank}>
            #
          </Text>
          <Text variant="small" role="columnheader" style={tableStyles.team}>
            {nounOf(meta)}
          </Text>
          {columns.map((column) => (
            <Text
              key={column}
              variant="small"
              role="columnheader"
              color={column === 'Pts' ? 'text' : 'muted'}
              style={[tableStyles.figure, { width: widthOf(column, fit) }]}
            >
              {column}
            </Text>
          ))}
        </View>
        <ListStates state={table.state} label="League Table" onRetry={table.reload} empty="No table data yet">
          {lines.map((line, at) => (
            <StandingRow key={line.id} line={line} place={at + 1} columns={columns} fit={fit} />
          ))}
        </ListStates>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  table: { borderWidth: 1, borderRadius: RADIUS.glass, paddingHorizontal: SPACING.sm, overflow: 'hidden' },
});

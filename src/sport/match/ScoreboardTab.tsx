import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { type TableLine, TableManager } from '../../data/sport/sportData';
import { Crest } from '../../eventkit/matchCard/Crest';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { TabHead } from './TabHead';
import { figureIn, isQuiet, shortName, USUAL_COLUMNS } from './tableText';
import type { OfMatchDay } from './useMatchDay';

/** With so much room, teams stand there by their whole name. */
const NAMED = 480;

/** How the teams stand, in the columns of their sport. */
export function ScoreboardTab({ day }: OfMatchDay) {
  const roles = useRoles();
  const { event, meta, table } = day;
  const [width, setWidth] = useState(0);
  const [isCounting, setCounting] = useState(false);
  const columns = meta.table_columns ?? USUAL_COLUMNS;
  const lines = table.value ?? [];

  const recalculate = async () => {
    setCounting(true);
    try {
      await TableManager.recompute(event.id);
      tell('Table recalculated', 'success');
      table.reload();
    } catch (error) {
      tell(messageOf(error) || 'Error', 'error');
    } finally {
      setCounting(false);
    }
  };

  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <TabHead title="League Table">
        <Button
          kind="smallDone"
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
        <View role="row" style={styles.line}>
          <Text variant="small" role="columnheader" style={styles.rank}>
            #
          </Text>
          <Text variant="small" role="columnheader" style={styles.team}>
            {meta.team_sport ? 'Team' : 'Athlete'}
          </Text>
          {columns.map((column) => (
            <Text
              key={column}
              variant="small"
              role="columnheader"
              numberOfLines={1}
              color={column === 'Pts' ? 'text' : 'muted'}
              style={column === 'Pts' ? styles.points : styles.figure}
            >
              {column}
            </Text>
          ))}
        </View>
        <ListStates state={table.state} label="League Table" onRetry={table.reload} empty="No table data yet">
          {lines.map((line, at) => (
            <Line key={line.id} line={line} place={at + 1} columns={columns} isNamed={width >= NAMED} />
          ))}
        </ListStates>
      </View>
    </View>
  );
}

interface LineProps {
  line: TableLine;
  place: number;
  columns: string[];
  isNamed: boolean;
}

function Line({ line, place, columns, isNamed }: LineProps) {
  const roles = useRoles();
  const team = line.sport_teams;
  const name = line.team_name || team?.name || '—';
  return (
    <View role="row" style={[styles.line, styles.tall, { borderTopColor: roles.line }]}>
      <Text variant="row" role="cell" color={place <= 3 ? 'primaryInk' : 'muted'} style={styles.rank}>
        {place}
      </Text>
      <View role="cell" aria-label={name} style={styles.team}>
        <Crest team={team ?? { name }} size={26} />
        <Text variant="label" numberOfLines={1} style={styles.name}>
          {isNamed ? name : shortName(name, team?.short_name)}
        </Text>
      </View>
      {columns.map((column) => (
        <Text
          key={column}
          variant="caption"
          role="cell"
          numberOfLines={1}
          color={column === 'Pts' ? 'primaryInk' : isQuiet(column) ? 'muted' : 'text'}
          style={column === 'Pts' ? [styles.points, styles.strong] : styles.figure}
        >
          {figureIn(line, column)}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  table: { borderWidth: 1, borderRadius: RADIUS.glass, paddingHorizontal: SPACING.sm, overflow: 'hidden' },
  line: { minHeight: 36, flexDirection: 'row', alignItems: 'center' },
  tall: { minHeight: 52, borderTopWidth: 1 },
  rank: { width: 20 },
  team: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 5 },
  name: { flexShrink: 1, letterSpacing: 0 },
  figure: { width: 28, textAlign: 'right', fontVariant: ['tabular-nums'], letterSpacing: -0.2 },
  points: { width: 34, textAlign: 'right', fontVariant: ['tabular-nums'] },
  strong: { fontSize: 16, lineHeight: 20, fontWeight: '900' },
});

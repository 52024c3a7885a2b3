import { StyleSheet, View } from 'react-native';
import type { TableLine } from '../../data/sport/sportData';
import { Crest } from '../../eventkit/matchCard/Crest';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { type Fit, figureIn, isQuiet, shortName, widthOf } from './tableText';

interface StandingRowProps {
  line: TableLine;
  place: number;
  columns: string[];
  fit: Fit;
}

/** How one team stands. */
export function StandingRow({ line, place, columns, fit }: StandingRowProps) {
  const roles = useRoles();
  const team = line.sport_teams;
  const name = line.team_name || team?.name || '—';
  return (
    <View role="row" style={[tableStyles.line, styles.tall, { borderTopColor: roles.line }]}>
      <Text variant="row" role="cell" color={place <= 3 ? 'primaryInk' : 'muted'} style={tableStyles.rank}>
        {place}
      </Text>
      <View role="cell" aria-label={name} style={tableStyles.team}>
        <Crest team={team ?? { name }} size={fit.isTight ? 20 : 26} />
        <Text variant={fit.isNamed ? 'label' : 'small'} color="text" numberOfLines={1} style={styles.name}>
          {fit.isNamed ? name : shortName(name, team?.short_name)}
        </Text>
      </View>
      {columns.map((column) => {
        const isPoints = column === 'Pts';
        return (
          <Text
            key={column}
            variant={fit.isTight ? 'small' : 'caption'}
            role="cell"
            color={isPoints ? 'primaryInk' : isQuiet(column) ? 'muted' : 'text'}
            style={[tableStyles.figure, { width: widthOf(column, fit) }, isPoints && styles.points]}
          >
            {figureIn(line, column)}
          </Text>
        );
      })}
    </View>
  );
}

/** Shared with the head above the rows. */
export const tableStyles = StyleSheet.create({
  line: { minHeight: 36, flexDirection: 'row', alignItems: 'center' },
  rank: { width: 18 },
  team: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 5 },
  figure: { textAlign: 'right', fontVariant: ['tabular-nums'], letterSpacing: -0.3 },
});

const styles = StyleSheet.create({
  tall: { minHeight: 52, borderTopWidth: 1 },
  name: { flexShrink: 1, fontWeight: '800', letterSpacing: 0 },
  points: { fontSize: 16, lineHeight: 20, fontWeight: '900' },
});

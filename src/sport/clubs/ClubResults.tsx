/*
 * Lists a club's results, one pressable row for each event, with the event's title and date on the
 * left and the win, draw and loss counts on the right. The counts are first arranged as a small
 * table and then rendered from it, so order, letters and colours are set in one place. With
 * `isFull`, wins and losses are coloured and a points line is added; without it the rows stay
 * compact.
 */
import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { openEventById } from '../../shell/openEventById';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { ClubResult } from './useClubPage';

/**
 * Results of the club's teams by event; `isFull` adds their points. Any host can link a club, so each links
 * to its event, which can be reported.
 */
export function ClubResults({ results, isFull }: { results: readonly ClubResult[]; isFull?: boolean }) {
  const colors = useColors();
  return (
    <View role="list" aria-label="Results">
      {results.map(({ id, name, events: event, won, drawn, lost, points }) => {
        // Each entry holds count, letter and optional colour; an undefined colour falls back to
        // `text` when rendered. Counts of 3, 1 and 2 read “3W / 1D / 2L”, since the slash is put
        // before every entry but the first. The letters also serve as React keys, so they must
        // stay distinct.
        const stats = [
          [won, 'W', isFull ? colors.ink(colors.success) : undefined],
          [drawn, 'D', undefined],
          [lost, 'L', isFull ? colors.ink(colors.danger) : undefined],
        ] as const;
        // The stored `name` stands in when the event has no title. The `aria-label` spells the
        // counts out, such as “3 won, 1 drawn, 2 lost”.
        return (
          <View key={id} role="listitem">
            <PressableScale
              scaleTo={0.98}
              onPress={() => void openEventById(event.id)}
              style={[styles.row, { borderBottomColor: colors.line }]}
            >
              <View style={styles.words}>
                <Text variant="row" numberOfLines={2}>
                  {event?.title || name}
                </Text>
                {!!event?.event_date && (
                  <Text variant="caption">{shortDate(event.event_date, { year: true })}</Text>
                )}
              </View>
              <View>
                <Text color="muted" aria-label={`${won} won, ${drawn} drawn, ${lost} lost`}>
                  {stats.map(([count, letter, color], index) => (
                    <Text key={letter} color="muted">
                      {index > 0 && ' / '}
                      <Text variant="row" color={color ?? 'text'} style={styles.figure}>
                        {count}
                      </Text>
                      {letter}
                    </Text>
                  ))}
                </Text>
                {isFull && <Text variant="caption" style={styles.points}>{`${points} pts`}</Text>}
              </View>
            </PressableScale>
          </View>
        );
      })}
    </View>
  );
}

/**
 * `minWidth: 0` lets the title column shrink below its content's width, so a long title wraps or
 * is cut instead of pushing the counts out of the row.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: SPACING.sm,
    borderBottomWidth: 1,
  },
  words: { flex: 1, minWidth: 0 },
  figure: { fontWeight: '800' },
  points: { textAlign: 'right' },
});

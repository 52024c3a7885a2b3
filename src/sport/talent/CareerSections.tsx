/*
 * Shows a player's history in two independent parts: a list of club spells and a table of figures
 * by season. Both lists come in through the props and are drawn in the order given, without
 * sorting or adding up. When both are empty, hasPlayed decides between nothing and a hint.
 */
import { StyleSheet, View } from 'react-native';
import { formatRating } from '../../data/sport/talentConfig';
import { RADIUS, SPACING, useColors } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { clubAvatarProps } from '../clubs/clubAvatarProps';
import type { PlayerCareer } from './usePlayerCard';

/**
 * The first heading belongs to the wide name column, the other four to the figures. Figure cells
 * take their key from here at column + 1: appearances (0) goes with "Apps" (1), the rating (3)
 * with "Rtg" (4). A heading added or moved here needs the same change in the row's array of
 * values.
 */
const SEASON_COLUMNS = ['Season', 'Apps', 'Gls', 'Ast', 'Rtg'];

/** The player's clubs and seasons. */
export function CareerSections({ spells, seasons, hasPlayed }: PlayerCareer & { hasPlayed: boolean }) {
  // Stands before the early return below, because hooks must run in the same order on every
  // render.
  const colors = useColors();
  // For players with events, show nothing here: the card already contains their number.
  if (!spells.length && !seasons.length)
    return hasPlayed ? null : (
      <Text variant="cardBody" color="muted">
        No career history yet — appearances and goals will show here as this player features in events.
      </Text>
    );
  // A spell's caption drops its empty parts: no season, position "GK" and shirt 9 give "GK · #9".
  // Shirt number 0 still shows, as "#0", because the test is against null. In the table, a missing
  // or zero rating becomes a dash, while other missing figures become 0.
  return (
    <>
      {spells.length > 0 && (
        <View>
          <Text variant="over" role="heading">
            Career
          </Text>
          <View role="list">
            {spells.map(({ id, club, club_name, season, position, shirt_number, is_current }) => (
              <View key={id} role="listitem">
                <PersonRow
                  avatar={clubAvatarProps(club, colors.primary, 40)}
                  title={club?.name || club_name || 'Club'}
                  caption={[season?.name, position, shirt_number !== null && `#${shirt_number}`]
                    .filter(Boolean)
                    .join(' · ')}
                  side={
                    is_current && (
                      <View style={[styles.now, { backgroundColor: colors.tint }]}>
                        <Text variant="over" color="primaryInk">
                          Now
                        </Text>
                      </View>
                    )
                  }
                  style={styles.spell}
                />
              </View>
            ))}
          </View>
        </View>
      )}
      {seasons.length > 0 && (
        <View style={styles.seasons}>
          <Text variant="over" role="heading">
            By season
          </Text>
          <View role="table" aria-label="By season">
            <View role="row" style={styles.line}>
              {SEASON_COLUMNS.map((name, index) => (
                <Text
                  key={name}
                  role="columnheader"
                  variant="small"
                  style={index ? styles.figure : styles.name}
                >
                  {name}
                </Text>
              ))}
            </View>
            {seasons.map(({ id, season, competition, appearances, goals, assists, avg_rating }, index) => (
              <View
                key={id}
                role="row"
                style={[styles.line, index % 2 === 1 && { backgroundColor: colors.fill }]}
              >
                <Text role="cell" variant="row" numberOfLines={1} style={styles.name}>
                  {season?.name || competition?.name || '—'}
                </Text>
                {[appearances, goals, assists, avg_rating ? formatRating(avg_rating) : '—'].map(
                  (value, column) => (
                    <Text
                      key={SEASON_COLUMNS[column + 1]}
                      role="cell"
                      variant="row"
                      color={column === 1 ? 'primaryInk' : 'text'}
                      style={styles.figure}
                    >
                      {value ?? 0}
                    </Text>
                  ),
                )}
              </View>
            ))}
          </View>
        </View>
      )}
    </>
  );
}

/**
 * Headings and cells share "name" and "figure", which keeps the columns in line: four figures of
 * 44 take 176, and the name gets the rest. Digits of equal width keep the numbers aligned from row
 * to row.
 */
const styles = StyleSheet.create({
  spell: { minHeight: 60 },
  now: { paddingHorizontal: SPACING.sm, paddingVertical: 4, borderRadius: RADIUS.badge },
  seasons: { gap: SPACING.xs },
  line: {
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: SPACING.sm,
    borderRadius: 8,
  },
  name: { flex: 1, minWidth: 0 },
  figure: { width: 44, textAlign: 'right', fontVariant: ['tabular-nums'] },
});

/*
 * Lists ratings of a player with the score, the rater's name and the note, if there is one. The
 * list keeps no state: removing a note is passed up by rating id, and the row changes when new
 * `ratings` come in.
 */
import { StyleSheet, View } from 'react-native';
import { formatRating } from '../../data/sport/talentConfig';
import { ROW_GAP, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import type { PlayerRating } from './usePlayerCard';

interface RecentRatingsProps {
  /**
   * Shown in the order given. Each `id` serves as the row's key and is what `onRemoveNote`
   * receives, so it must be unique within the list.
   */
  ratings: readonly PlayerRating[];
  /** Omitted if the viewer can't remove notes from this card. */
  onRemoveNote?: (ratingId: string) => void;
}

/**
 * The remove button needs both a note and a callback. Once `usePlayerCard` has set a note to null,
 * the button and the text disappear, while the row and its score stay.
 */
export function RecentRatings({ ratings, onRemoveNote }: RecentRatingsProps) {
  const colors = useColors();
  return (
    <View>
      <Text variant="over" role="heading">
        Recent ratings
      </Text>
      <View role="list">
        {ratings.map(({ id, rating, note, rater }) => {
          const { username } = (rater ?? {}) as { username?: string };
          return (
            <View key={id} role="listitem" style={[styles.row, { borderBottomColor: colors.line }]}>
              <Text variant="number" color="primaryInk" style={styles.rating}>
                {formatRating(rating)}
              </Text>
              <View style={styles.words}>
                <Text variant="row" numberOfLines={1}>{`@${username || 'scout'}`}</Text>
                {!!note && (
                  <Text variant="caption" numberOfLines={2}>
                    {note}
                  </Text>
                )}
              </View>
              {!!note && onRemoveNote && (
                <IconButton
                  kind="plain"
                  icon="x"
                  iconSize={16}
                  label={`Remove the note of @${username || 'scout'}`}
                  color={colors.muted}
                  onPress={() => onRemoveNote(id)}
                />
              )}
            </View>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, borderBottomWidth: 1 },
  rating: { width: 52 },
  words: { flex: 1, minWidth: 0, paddingVertical: 8 },
});

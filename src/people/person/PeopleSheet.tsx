/*
 * Draws a titled sheet with a scrolling list of people, whose rows open the profiles. The caller
 * owns the data and passes the load state, which decides what appears in place of rows and below
 * them. Callers can add paging, a note or their own element at the end of each row.
 */
import type { ReactElement } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { floorScore } from '../../data/people/ranks';
import type { Profile } from '../../data/records';
import { openProfile } from '../../shell/screens';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import type { LoadState } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { useListBottomPadding } from '../../ui/useListBottomPadding';

/**
 * The optional fields may be left out by a caller; the row then has no check mark or score.
 */
export type PeopleSheetPerson = Pick<Profile, 'id' | 'username' | 'display_name' | 'avatar_url'> &
  Partial<Pick<Profile, 'vibe_score' | 'is_verified'>>;

interface Props {
  title: string;
  /**
   * Undefined is shown like an empty list, so `state` has to tell loading from having nobody.
   */
  people: readonly PeopleSheetPerson[] | undefined;
  state: LoadState;
  /**
   * Used only when the state is 'ready' and there are no rows; during loading, skeleton rows take
   * its place.
   */
  empty: ReactElement;
  /**
   * Offered in the footer, so rows that are already loaded stay visible above the error.
   */
  onRetry: () => void;
  /** Shown below the list. */
  note?: string;
  /** Called near the end of the list. */
  onMore?: () => void;
  /** Replaces the score at the end of a row. */
  end?: (person: PeopleSheetPerson) => ReactElement;
  onClose: () => void;
}

export function PeopleSheet({ title, people, state, empty, note, onRetry, onMore, end, onClose }: Props) {
  const colors = useColors();
  const listEnd = useListBottomPadding();
  // The sheet's own scrolling is off because the `FlatList` scrolls itself and needs a bounded
  // height to render only the rows near the view. A name falls back from display name to username
  // to a generic word. Without `end`, the score appears only if it is above zero after
  // `floorScore`.
  return (
    <Sheet title={title} maxHeight={0.8} scroll={false} padded={false} onClose={onClose}>
      <FlatList
        data={people ?? []}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <PersonRow
            avatar={{ name: item.username, url: item.avatar_url, size: 40 }}
            title={item.display_name || item.username || 'Raroz'}
            mark={item.is_verified ? <Icon name="check-circle" size={14} color="primaryInk" /> : undefined}
            caption={`@${item.username || 'raroz'}`}
            accessibilityHint="Opens their profile"
            onPress={() => openProfile(item.id, item)}
            end={
              end ? (
                end(item)
              ) : floorScore(item.vibe_score) > 0 ? (
                <Text
                  variant="label"
                  color={colors.primaryInk}
                >{`⚡ ${groupThousands(floorScore(item.vibe_score))}`}</Text>
              ) : undefined
            }
          />
        )}
        onEndReached={onMore}
        onEndReachedThreshold={0.5}
        ListEmptyComponent={
          state === 'ready' ? (
            empty
          ) : state === 'loading' ? (
            <View role="status" aria-busy aria-label="Loading">
              <SkeletonRows count={6} avatar={40} />
            </View>
          ) : undefined
        }
        ListFooterComponent={
          state === 'error' ? (
            <InlineError title="This list could not be loaded" onRetry={onRetry} />
          ) : state === 'ready' && note ? (
            <Text variant="caption" center style={styles.note}>
              {note}
            </Text>
          ) : undefined
        }
        contentContainerStyle={[styles.list, listEnd]}
      />
    </Sheet>
  );
}

/**
 * The sheet is unpadded, so the side padding belongs to the list's content and rows scroll across
 * the full width.
 */
const styles = StyleSheet.create({
  list: { paddingHorizontal: SPACING.lg },
  note: { paddingVertical: SPACING.md },
});

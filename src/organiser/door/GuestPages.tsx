/*
 * Renders guests page by page in a virtualised list, with loading, empty and error states. The
 * caller owns the data and decides through callbacks what each row shows and does. Scrolling near
 * the end, pulling down and retrying all call back into the same `guests` object.
 */
import type { ReactElement, ReactNode } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import type { ListedGuest } from '../../data/events/door/guestList';
import type { Pages } from '../../data/kit/usePages';
import { SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { PersonRow } from '../../ui/PersonRow';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { useListEnd } from '../../ui/useListEnd';

interface GuestPagesProps {
  guests: Pages<ListedGuest>;
  /** What stands above the rows, and scrolls away with them. */
  top?: ReactElement;
  /**
   * Shown when there are no rows, but not after an error.
   */
  empty: string;
  /**
   * Also read out as part of the accessibility label when `standing` is given, so it must make
   * sense as speech.
   */
  caption: (guest: ListedGuest) => string;
  /**
   * Goes into the row's `side`; the row's own `end` takes the `action` button.
   */
  end: (guest: ListedGuest) => ReactNode;
  /** What a screen reader hears of a row's end, where the row is pressed. */
  standing?: (guest: ListedGuest) => string;
  /**
   * Without it the row receives no press handler at all.
   */
  onPress?: (guest: ListedGuest) => void;
  /** A button beside the row. */
  action?: (guest: ListedGuest) => ReactNode;
}

/** However many there are: the next ones are read as the reader comes near. */
export function GuestPages({ guests, top, empty, caption, end, standing, onPress, action }: GuestPagesProps) {
  const listEnd = useListEnd();
  // An error appears in the header, so rows already loaded stay visible beneath it, and the empty
  // state is dropped so that a failure doesn't read as an empty list. With "handled", a tap on a
  // row works while the keyboard is open instead of only closing it.
  return (
    <FlatList
      data={guests.rows}
      keyExtractor={({ id }) => id}
      keyboardShouldPersistTaps="handled"
      renderItem={({ item }) => (
        <PersonRow
          avatar={{ name: item.username, url: item.avatar_url, size: 40 }}
          title={`@${item.username}`}
          caption={caption(item)}
          side={end(item)}
          accessibilityLabel={standing && `@${item.username}, ${caption(item)}, ${standing(item)}`}
          onPress={onPress && (() => onPress(item))}
          end={action?.(item)}
        />
      )}
      ListHeaderComponent={
        <>
          {top}
          {guests.state === 'error' && (
            <InlineError
              title="The guest list could not be loaded"
              onRetry={guests.reload}
              style={styles.error}
            />
          )}
        </>
      }
      ListEmptyComponent={
        guests.state === 'error' ? undefined : <ListStates state={guests.state} empty={empty} />
      }
      onEndReached={guests.more}
      onEndReachedThreshold={0.8}
      refreshControl={<PullToRefresh refreshing={guests.isRefreshing} onRefresh={guests.refresh} />}
      contentContainerStyle={[styles.list, listEnd]}
    />
  );
}

const styles = StyleSheet.create({
  list: { paddingHorizontal: SPACING.lg },
  error: { marginBottom: SPACING.md },
});

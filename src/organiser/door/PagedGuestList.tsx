/*
 * Draws the list shared by the guest list and manual check-in tabs. Callers pass a `PagedList`
 * together with functions that turn an entry into caption, status and button, so the list itself
 * knows nothing about check-in rules. Reaching the end, refreshing and retrying are delegated to
 * the `PagedList`.
 */
import type { ReactElement, ReactNode } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import type { GuestListEntry } from '../../data/events/door/guestList';
import type { PagedList } from '../../data/kit/usePages';
import { SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { PersonRow } from '../../ui/PersonRow';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { useListBottomPadding } from '../../ui/useListBottomPadding';

interface PagedGuestListProps {
  guests: PagedList<GuestListEntry>;
  /** Header that scrolls with the rows. */
  top?: ReactElement;
  /**
   * Callers choose this text by whether a search is active, to tell "no match" from "nobody yet".
   */
  empty: string;
  /**
   * Called twice per row if `statusLabel` is set: for the visible caption and for the screen
   * reader's label.
   */
  caption: (guest: GuestListEntry) => string;
  /**
   * Rendered as the row's `side`, despite the name; `action` fills the row's `end`.
   */
  end: (guest: GuestListEntry) => ReactNode;
  /** Describes the row's end for screen readers, if the row is pressable. */
  statusLabel?: (guest: GuestListEntry) => string;
  /**
   * If absent, rows get undefined instead of a wrapper, so they don't pass for pressable.
   */
  onPress?: (guest: GuestListEntry) => void;
  /** Button beside the row. */
  action?: (guest: GuestListEntry) => ReactNode;
}

/** Guest list that loads more pages while scrolling. */
export function PagedGuestList({
  guests,
  top,
  empty,
  caption,
  end,
  statusLabel,
  onPress,
  action,
}: PagedGuestListProps) {
  const listEnd = useListBottomPadding();
  // The next page is requested within 0.8 of a visible length from the end, before the user
  // reaches it. On an error the header offers a retry above the loaded rows, and the empty text is
  // withheld, as nothing is known about whether guests exist. "handled" lets a row be pressed
  // while the search keyboard is open.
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
          accessibilityLabel={statusLabel && `@${item.username}, ${caption(item)}, ${statusLabel(item)}`}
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

/**
 * The bottom padding comes from the hook and is merged after `list`.
 */
const styles = StyleSheet.create({
  list: { paddingHorizontal: SPACING.lg },
  error: { marginBottom: SPACING.md },
});

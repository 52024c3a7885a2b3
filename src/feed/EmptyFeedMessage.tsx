/*
 * Fills the place of an empty feed with a reason and ways out of it. A failed load ends the render
 * early with a retry. Otherwise the filter decides both the message and the buttons, which call
 * back into the feed controller to widen or reset the filter. Posting an event is left to the
 * parent.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING } from '../theme';
import { Button } from '../ui/Button';
import { EmptyState } from '../ui/EmptyState';
import { ErrorState } from '../ui/ErrorState';
import { type FeedMode, hasActiveFilter, INITIAL_FILTER, widerFilterOptions } from './feedFilter';
import type { FeedController } from './useFeed';

/**
 * Used when there is neither search text nor hidden events. The Record type requires an entry for
 * each mode, so a new FeedMode won't compile without its texts. The post text of "following" isn't
 * displayed, as that mode gets another button.
 */
const TEXTS_BY_MODE: Record<FeedMode, { icon: string; title: string; message: string; post: string }> = {
  following: {
    icon: 'users',
    title: 'Your Crew is Quiet',
    message: "You aren't following anyone who has posted recently, or they haven't dropped any Zuzez yet.",
    post: '',
  },
  mine: {
    icon: 'calendar',
    title: 'No Zuzez Yet',
    message:
      "You haven't posted any Zuzez yet. Drop your first and every event you create shows up right here.",
    post: 'Post your first Yolv',
  },
  upcoming: {
    icon: 'calendar',
    title: 'Nothing Upcoming Yet',
    message: 'No upcoming events found. Be the first to drop a Yolv!',
    post: 'Drop the first Yolv',
  },
  all: {
    icon: 'compass',
    title: 'The Kingdom is Quiet',
    message: 'No yolvs found in this sector. Be the one to start the vibe!',
    post: 'Drop the first Yolv',
  },
};

interface EmptyFeedMessageProps {
  feed: Pick<FeedController, 'filter' | 'choose' | 'searchFor' | 'list' | 'hidden'>;
  onPostEvent: () => void;
}

/** Explains why the feed is empty, or that it failed to load, and suggests other filters. */
export default function EmptyFeedMessage({ feed, onPostEvent }: EmptyFeedMessageProps) {
  const { filter, choose, searchFor, list } = feed;
  // Checked first, since an empty list after a failure says nothing about the filter, and wider
  // filters would be the wrong advice.
  if (list.failed) {
    return (
      <ErrorState
        title="The feed could not be loaded"
        message="Check your connection and try again."
        onRetry={list.refetch}
      />
    );
  }
  // Trimmed, so that a query of spaces counts as no search and gets the mode's own message.
  const text = filter.query.trim();
  const widerOptions = widerFilterOptions(filter);
  // post is split off because it labels the button; the remaining fields are spread into
  // EmptyState as its props.
  const { post, ...texts } = TEXTS_BY_MODE[filter.mode];
  const action =
    filter.mode === 'following'
      ? { label: 'See All Upcoming', onPress: () => choose({ mode: 'upcoming' }) }
      : { label: post, onPress: onPostEvent, kind: 'smallOutline' as const, icon: 'plus' };
  // Hidden events win over search text, and search text over the mode's message. The buttons for
  // wider filters follow in each case; the first stands out only during a search.
  return (
    <View style={styles.empty}>
      {feed.hidden ? (
        // The row below shows the number of hidden events and how to see them.
        <EmptyState icon="eye-off" title="Only events with an age limit" style={styles.words} />
      ) : text ? (
        <EmptyState
          icon="search"
          title={`Nothing found for “${text}”`}
          message={widerOptions.length ? 'It may be there on another day, or of another kind.' : undefined}
          style={styles.words}
        />
      ) : (
        <EmptyState {...texts} action={action} style={styles.words} />
      )}
      {widerOptions.map(({ label, change }, index) => (
        <Button
          key={label}
          kind={text && !index ? 'small' : 'smallOutline'}
          label={label}
          onPress={() => choose(change)}
        />
      ))}
      {hasActiveFilter(filter) && (
        <Button
          kind="ghost"
          icon="x"
          label="Clear search and filters"
          onPress={() => {
            // The search text is reset through its own call, the rest through choose. The mode is
            // kept, so someone looking at "mine" stays there.
            searchFor('');
            choose({ ...INITIAL_FILTER, mode: filter.mode });
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  empty: { alignItems: 'center', gap: ROW_GAP },
  words: { paddingBottom: SPACING.sm },
});

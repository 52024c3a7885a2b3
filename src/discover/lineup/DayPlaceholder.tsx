import { StyleSheet, View } from 'react-native';
import { openSignIn } from '../../shell/screens';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { EventRowSkeleton } from '../CalEventCard';
import type { LineupState } from './useLineup';

/** Fills a phone's screen, so that nothing below moves when the events appear. */
const SKELETON_ROWS = 5;

/**
 * Shown instead of a day's events while loading, after an error or if there are none. If only the refresh
 * failed, the error is shown above the events.
 */
export function DayPlaceholder({ lineup }: { lineup: LineupState }) {
  const { dayEvents, filter, setFilter, userId, post } = lineup;
  const { state, rows, total, reload } = dayEvents;
  if (state === 'error') {
    const title = rows.length ? 'Could not look for new events' : 'This day could not be loaded';
    return <InlineError title={title} onRetry={reload} />;
  }
  if (rows.length) return null;
  if (state === 'loading' || total) {
    return (
      <View role="status" aria-busy aria-label="Loading">
        {Array.from({ length: SKELETON_ROWS }, (_, index) => (
          <EventRowSkeleton key={index} />
        ))}
      </View>
    );
  }
  if (filter.which === 'my_rsvps' && !userId) {
    return (
      <EmptyState
        icon="lock"
        title="Sign in to see where you are going"
        action={{ label: 'Sign in', onPress: () => openSignIn() }}
        style={styles.empty}
      />
    );
  }
  const isNarrowed = filter.which !== 'all' || filter.category !== 'all';
  const hasOthers = isNarrowed && lineup.numbers.days.some((dayCounts) => dayCounts.day === lineup.day);
  return (
    <EmptyState
      icon="sun"
      title="No yolvs on this day"
      action={
        hasOthers
          ? {
              label: 'Show all of this day',
              kind: 'secondary',
              onPress: () => setFilter({ which: 'all', category: 'all' }),
            }
          : { label: 'Add a Yolv', icon: 'plus', kind: 'secondary', onPress: post }
      }
      style={styles.empty}
    />
  );
}

const styles = StyleSheet.create({
  empty: { paddingVertical: SPACING.lg },
});

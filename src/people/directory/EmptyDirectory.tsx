import { StyleSheet, View } from 'react-native';
import { INCOGNITO_NAMES_TEXT, useIsIncognito } from '../../eventkit/useHiddenNamesReason';
import { MembersOnly } from '../../shell/MembersOnly';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { SkeletonRows } from '../../ui/Skeleton';
import type { PeopleDirectory } from './usePeopleDirectory';

/** Explains why the list is empty, with a next step. */
export function EmptyDirectory({ directory, where }: { directory: PeopleDirectory; where: string }) {
  const { userId, state, isLoading, isRead, obstacle, mode, setMode, name, reload } = directory;
  const isIncognito = useIsIncognito();
  if (!obstacle && state === 'error')
    return (
      <ErrorState
        title="Could not load Ravazu"
        message="Check your connection and try again."
        retryLabel="Try Again"
        onRetry={reload}
      />
    );
  if (!isRead || (isLoading && !obstacle))
    return (
      <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
        <SkeletonRows count={7} avatar={52} />
      </View>
    );
  if (obstacle === 'signedOut')
    return (
      <MembersOnly
        icon="map-pin"
        title="Who is near you?"
        message="Members see who is around. Sign in to find them."
      />
    );
  if (obstacle === 'nowhere')
    return (
      <EmptyState
        icon="map-pin"
        title="Where are you?"
        message="People nearby can only be found with your position. Allow it for Dav Orozo in your settings and try again."
        action={{ label: 'Try again', onPress: reload }}
      />
    );
  if (obstacle === 'quotaReached')
    return (
      <EmptyState
        icon="map-pin"
        title="You have reached today's limit of places"
        message="To prevent stalking, you can look for people around ten places a day, as a new member around three. Try again tomorrow."
      />
    );
  if (!userId)
    return (
      <MembersOnly
        icon="users"
        title="No Ravazu found"
        message="Without an account you find only some of those who post events or reels."
      />
    );
  if (isIncognito && mode === 'nearby')
    return <EmptyState icon="users" title="No friends nearby" message={INCOGNITO_NAMES_TEXT} />;
  if (directory.hasFilters)
    return (
      <EmptyState
        icon="users"
        title="Nobody fits your filters"
        message="Remove some of them to see more people."
        action={{ label: 'Clear All', onPress: directory.clearFilters }}
      />
    );
  if (name)
    return (
      <EmptyState
        icon="users"
        title="No Ravazu found"
        message={`No Ravazu matching "${name}"${mode === 'all' ? '' : where}`}
        action={mode === 'all' ? undefined : { label: 'Search all Ravazu', onPress: () => setMode('all') }}
      />
    );
  const why =
    mode === 'nearby'
      ? 'No one nearby yet — try a wider radius or check back later.'
      : mode === 'online'
        ? 'No one is online right now — check back later.'
        : 'No Ravazu found — pull down to refresh.';
  return <EmptyState icon="users" title="No Ravazu found" message={why} />;
}

const styles = StyleSheet.create({ loading: { paddingTop: SPACING.sm } });

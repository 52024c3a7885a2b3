/*
 * Shows how lists and sections look while loading, empty, failed or ready. A segmented control
 * sets the list's state by hand, and a button makes a small section throw so that its wrapper has
 * an error to deal with.
 */
import { useState } from 'react';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { ListStates, type LoadState } from '../../ui/ListStates';
import { MountNearViewport } from '../../ui/MountNearViewport';
import { SafeSection } from '../../ui/SafeSection';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';

/**
 * Throws while rendering, because that is where a React error boundary can catch it; an error
 * thrown in a press handler would pass the boundary by.
 */
function Weather({ fails }: { fails: boolean }) {
  if (fails) throw new Error('No forecast for this place');
  return <Text>27° · Clear</Text>;
}

export function StatesDemo() {
  // Retry only puts this back to 'loading'. No request follows, so the segmented control has to
  // move it on.
  const [state, setState] = useState<LoadState>('loading');
  // Each press flips it, so the same button also lets Weather render normally again.
  const [fails, setFails] = useState(false);
  return (
    <>
      <SegmentedControl
        items={(['loading', 'ready', 'error'] as const).map((key) => ({ key, label: key }))}
        value={state}
        onChange={setState}
      />
      <ListStates
        state={state}
        label="Echoes"
        empty="Be the first to echo"
        onRetry={() => setState('loading')}
      />
      <Skeleton height={200} radius={14} />
      <SafeSection label="Weather">
        <Weather fails={fails} />
      </SafeSection>
      <Button kind="secondary" label="Let the weather fail" onPress={() => setFails(!fails)} />
      <EmptyState
        icon="users"
        title="Your Crew is Quiet"
        message="You aren't following anyone who has posted recently."
        action={{ label: 'See All Upcoming', onPress: () => {} }}
      />
      <ErrorState title="Explore hit a snag" onRetry={() => {}} />
      <MountNearViewport height={60}>
        <Text variant="caption">Drawn when it came near</Text>
      </MountNearViewport>
    </>
  );
}

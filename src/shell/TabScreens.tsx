import { useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { usePersonTurn } from '../core/store/personal';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { ErrorState } from '../ui/ErrorState';
import { type LoadPart, useLateCode } from '../ui/lateCode';
import { SkeletonCard } from '../ui/motion/SkeletonCard';
import { layers } from '../ui/overlay/layers';
import { Shield } from '../ui/overlay/Shield';
import { Page } from '../ui/Page';
import { Resting } from '../ui/Resting';
import { TABS, type TabKey, type TabProps, type TabTable } from './tabs';

/** In wide windows a page covers the tab and leaves the sidebar in reach. */
const isCovered = () => layers.get().some(({ covers, leaving }) => covers && !leaving);

/** The screens that were shown so far; all but the current one keep their place and run nothing. */
export function TabScreens({
  tabs,
  current,
  mounted,
  propsFor,
}: {
  tabs: TabTable;
  current: TabKey;
  mounted: readonly TabKey[];
  propsFor: { [K in TabKey]: TabProps[K] };
}) {
  const turn = usePersonTurn();
  const covered = useSyncExternalStore(layers.watch, isCovered, isCovered);
  return TABS.filter(({ key }) => mounted.includes(key)).map(({ key, label }) => (
    <Shield
      key={`${key}:${turn}`}
      role="main"
      on={key !== current || covered}
      style={key === current ? styles.shown : styles.hidden}
    >
      <ErrorBoundary label={label}>
        <TabScreen load={tabs[key]} label={label} given={propsFor[key]} isShown={key === current} />
      </ErrorBoundary>
    </Shield>
  ));
}

function TabScreen({
  load,
  label,
  given,
  isShown,
}: {
  load: LoadPart;
  label: string;
  given: object;
  isShown: boolean;
}) {
  // Outside: the code of a screen that waits out of sight comes all the same.
  const { Part: Screen, failed, isOld, retry } = useLateCode(load);
  return (
    <Resting on={!isShown}>
      {Screen ? (
        <Screen {...given} />
      ) : (
        <Page style={!failed && styles.passing}>
          {failed ? (
            <ErrorState
              title={isOld ? 'A new version is ready' : `${label} could not be loaded`}
              message={isOld ? `Reload the app to open ${label}.` : 'Check your connection and try again.'}
              onRetry={retry}
              retryLabel={isOld ? 'Reload' : undefined}
              style={styles.lower}
            />
          ) : (
            <View style={styles.waiting}>
              <SkeletonCard />
              <SkeletonCard />
            </View>
          )}
        </Page>
      )}
    </Resting>
  );
}

const styles = StyleSheet.create({
  shown: { flex: 1 },
  hidden: { display: 'none' },
  lower: { marginTop: 80 },
  // A finger on it would be lost with it when the screen takes its place.
  passing: { pointerEvents: 'none' },
  waiting: { flex: 1, overflow: 'hidden', paddingTop: 64, width: '100%', maxWidth: 664, alignSelf: 'center' },
});

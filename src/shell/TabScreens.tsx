import { useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSessionKey } from '../core/store/userSession';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { ErrorState } from '../ui/ErrorState';
import { type LoadComponent, useLazyComponent } from '../ui/lazyComponent';
import { SkeletonCard } from '../ui/motion/SkeletonCard';
import { InertView } from '../ui/overlay/InertView';
import { layers } from '../ui/overlay/layers';
import { ScreenContainer } from '../ui/ScreenContainer';
import { Suspendable } from '../ui/Suspendable';
import { TABS, type TabKey, type TabProps, type TabTable } from './tabs';

/** Returns whether a page covers the current tab. In wide windows, the sidebar stays visible. */
const isCovered = () => layers.get().some(({ covers, leaving }) => covers && !leaving);

/** Renders all tabs that were opened so far. All but the current one are suspended. */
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
  const sessionKey = useSessionKey();
  const covered = useSyncExternalStore(layers.watch, isCovered, isCovered);
  return TABS.filter(({ key }) => mounted.includes(key)).map(({ key, label }) => (
    <InertView
      key={`${key}:${sessionKey}`}
      role="main"
      isInert={key !== current || covered}
      style={key === current ? styles.shown : styles.hidden}
    >
      <ErrorBoundary label={label}>
        <TabScreen load={tabs[key]} label={label} screenProps={propsFor[key]} isShown={key === current} />
      </ErrorBoundary>
    </InertView>
  ));
}

function TabScreen({
  load,
  label,
  screenProps,
  isShown,
}: {
  load: LoadComponent;
  label: string;
  screenProps: object;
  isShown: boolean;
}) {
  // Load the code outside the suspended tree, so that hidden screens load too.
  const { Part: Screen, failed, isOld, retry } = useLazyComponent(load);
  return (
    <Suspendable isSuspended={!isShown}>
      {Screen ? (
        <Screen {...screenProps} />
      ) : (
        <ScreenContainer style={!failed && styles.passing}>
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
        </ScreenContainer>
      )}
    </Suspendable>
  );
}

const styles = StyleSheet.create({
  shown: { flex: 1 },
  hidden: { display: 'none' },
  lower: { marginTop: 80 },
  // A touch that begins on the placeholder would be lost when the screen replaces it.
  passing: { pointerEvents: 'none' },
  waiting: { flex: 1, overflow: 'hidden', paddingTop: 64, width: '100%', maxWidth: 664, alignSelf: 'center' },
});

import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { ErrorState } from '../ui/ErrorState';
import { SkeletonCard } from '../ui/motion/SkeletonCard';
import { Shield } from '../ui/overlay/Shield';
import { Page } from '../ui/Page';
import { fetchScreen, type LoadScreen, screenHere } from './screenCode';
import { TABS, type TabKey, type TabProps, type TabTable } from './tabs';

/** The screens that were shown so far; all but the current one wait, as they were left, out of sight. */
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
  return TABS.filter(({ key }) => mounted.includes(key)).map(({ key, label }) => (
    <Shield key={key} on={key !== current} style={key === current ? styles.shown : styles.hidden}>
      <ErrorBoundary label={label}>
        <TabScreen load={tabs[key]} label={label} given={propsFor[key]} />
      </ErrorBoundary>
    </Shield>
  ));
}

function TabScreen({ load, label, given }: { load: LoadScreen; label: string; given: object }) {
  const [Screen, setScreen] = useState(() => screenHere(load));
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    if (Screen || failed) return;
    let gone = false;
    fetchScreen(load).then(
      (arrived) => gone || setScreen(() => arrived),
      () => gone || setFailed(true),
    );
    return () => {
      gone = true;
    };
  }, [load, Screen, failed]);

  if (Screen) return <Screen {...given} />;
  return (
    <Page>
      {failed ? (
        <ErrorState
          title={`${label} could not be loaded`}
          message="Check your connection and try again."
          onRetry={() => setFailed(false)}
          style={styles.lower}
        />
      ) : (
        <View style={styles.waiting}>
          <SkeletonCard />
          <SkeletonCard />
        </View>
      )}
    </Page>
  );
}

const styles = StyleSheet.create({
  shown: { flex: 1 },
  hidden: { display: 'none' },
  lower: { marginTop: 80 },
  waiting: { flex: 1, overflow: 'hidden', paddingTop: 64, width: '100%', maxWidth: 664, alignSelf: 'center' },
});

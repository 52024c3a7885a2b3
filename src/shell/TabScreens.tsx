import { StyleSheet, View } from 'react-native';
import { usePersonTurn } from '../core/store/personal';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { ErrorState } from '../ui/ErrorState';
import { type LoadPart, useLateCode } from '../ui/lateCode';
import { SkeletonCard } from '../ui/motion/SkeletonCard';
import { Shield } from '../ui/overlay/Shield';
import { Page } from '../ui/Page';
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
  const turn = usePersonTurn();
  return TABS.filter(({ key }) => mounted.includes(key)).map(({ key, label }) => (
    <Shield
      key={`${key}:${turn}`}
      on={key !== current}
      style={key === current ? styles.shown : styles.hidden}
    >
      <ErrorBoundary label={label}>
        <TabScreen load={tabs[key]} label={label} given={propsFor[key]} />
      </ErrorBoundary>
    </Shield>
  ));
}

function TabScreen({ load, label, given }: { load: LoadPart; label: string; given: object }) {
  const { Part: Screen, failed, retry } = useLateCode(load);
  if (Screen) return <Screen {...given} />;
  return (
    <Page>
      {failed ? (
        <ErrorState
          title={`${label} could not be loaded`}
          message="Check your connection and try again."
          onRetry={retry}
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

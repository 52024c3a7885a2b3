import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { openEvent, openScreen, type ScreenProps } from '../../shell/screens';
import { GUTTER, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { useBackClose } from '../../ui/overlay/backStack';
import { Sheet } from '../../ui/overlay/Sheet';
import { useWindow } from '../../ui/useWindow';
import { useEventsMap } from '../map/EventsMap';
import { ScoutMap } from './ScoutMap';
import { CrewFilterButton } from './ScoutMapControls';
import { SHOWS_MAP_FIRST } from './showsMapFirst';
import { useScout } from './useScout';
import { WebScoutList } from './WebScoutList';

const LIST_WIDTH = 420;

/** The Scout: events near the viewer as a list, on a map, or both. */
export default function ScoutScreen({ onClose }: ScreenProps<'scout'>) {
  const windowSize = useWindow();
  return (
    <Sheet
      kind="full"
      label="The Scout"
      header={null}
      scroll={false}
      padded={false}
      width={windowSize.width}
      onClose={onClose}
    >
      <ErrorBoundary label="Rovor">
        <ScoutContent onClose={onClose} />
      </ErrorBoundary>
    </Sheet>
  );
}

function ScoutContent({ onClose }: { onClose: () => void }) {
  const { isWide } = useWindow();
  const colors = useColors();
  const insets = useSafeAreaInsets();
  const [isMapOpen, setMapOpen] = useState(SHOWS_MAP_FIRST);
  const map = useEventsMap(isWide || isMapOpen);
  const scout = useScout(map);
  const controls = useRef<ViewInstance>(null);
  const hasMap = map.engine !== null;
  const showsMap = hasMap && isMapOpen && !isWide;
  const closeMap = () => {
    if (SHOWS_MAP_FIRST) onClose();
    else setMapOpen(false);
  };
  useBackClose(showsMap && !SHOWS_MAP_FIRST, closeMap);

  // Shows the events on a canvas if no map engine is available.
  const openCanvas = () =>
    openScreen('eventMap', {
      events: scout.list.rows,
      userCoords: scout.ownPosition,
      onSelectEvent: openEvent,
    });
  const onNoMap = useEffectEvent(() => {
    if (isWide || !isMapOpen || SHOWS_MAP_FIRST) return;
    setMapOpen(false);
    openCanvas();
  });
  useEffect(() => {
    if (!hasMap) onNoMap();
  }, [hasMap, isMapOpen]);

  if (showsMap) {
    return <ScoutMap scout={scout} map={map} onBack={closeMap} onNavigateToEvent={openEvent} />;
  }

  const { rows: events, total, isOutdated } = scout.list;
  const isTwoPane = isWide && hasMap;
  return (
    <View style={styles.both}>
      <View style={[styles.list, isTwoPane && [styles.narrow, { borderRightColor: colors.edge }]]}>
        <WebScoutList
          scout={scout}
          mapControls={isTwoPane ? controls : null}
          onNavigateToEvent={openEvent}
          actions={!isTwoPane && <CrewFilterButton scout={scout} />}
          onBack={onClose}
        />
        {!isTwoPane && events.length > 0 && (
          <View style={[styles.way, { bottom: insets.bottom + GUTTER }]}>
            <Button
              label={isOutdated ? 'View on Map' : `View on Map (${total})`}
              icon="map"
              onPress={() => (hasMap ? setMapOpen(true) : openCanvas())}
            />
          </View>
        )}
      </View>
      {isTwoPane && <ScoutMap scout={scout} map={map} controls={controls} onNavigateToEvent={openEvent} />}
    </View>
  );
}

const styles = StyleSheet.create({
  both: { flex: 1, flexDirection: 'row', minHeight: 0 },
  list: { flex: 1, minWidth: 0 },
  narrow: { flex: 0, flexBasis: LIST_WIDTH, borderRightWidth: 1 },
  way: { position: 'absolute', left: GUTTER, right: GUTTER, alignItems: 'center', pointerEvents: 'box-none' },
});

import { type RefObject, useState } from 'react';
import { ActivityIndicator, StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { MapMarker } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { alpha, GUTTER, SPACING, useColors } from '../../theme';
import { gradient } from '../../ui/gradient';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';
import { EventsMap, type EventsMapState } from '../map/EventsMap';
import { MapAttribution } from '../map/MapAttribution';
import { EventsAtAddressSheet } from './EventsAtAddressSheet';
import { MiniVibeCard } from './MiniVibeCard';
import { PinLegend } from './PinLegend';
import { ScoutFilters } from './ScoutFilters';
import { ScoutHeader } from './ScoutHeader';
import { ScoutMapControls } from './ScoutMapControls';
import { eventCountCaption, LOADING_CAPTION } from './scoutOptions';
import type { ScoutState } from './useScout';

/** The pin's tip is at the position, so reserve its height above. */
const PIN_SIZE = 48;
/** Height of the gradient between the opaque header and the map. */
const FADE_HEIGHT = 28;

interface Props {
  scout: ScoutState;
  map: EventsMapState;
  /** Omitted in the two-pane layout, where the list has the header and back button. */
  onBack?: () => void;
  /** Receives the focus when the user tabs from the list. */
  controls?: RefObject<ViewInstance | null>;
  onNavigateToEvent: (event: Event) => void;
}

/** Map of events near the viewer. */
export function ScoutMap({ scout, map, onBack, controls, onNavigateToEvent }: Props) {
  const colors = useColors();
  const insets = useSafeAreaInsets();
  const [headerHeight, setHeaderHeight] = useState(170);
  const [bottomHeight, setBottomHeight] = useState(100);
  const [address, setAddress] = useState<MapMarker | null>(null);
  const { selectedEvent, setSelectedEvent, plan, list } = scout;
  const isFullScreen = !!onBack;
  const padding = {
    top: (isFullScreen ? headerHeight : 0) + PIN_SIZE,
    right: isFullScreen ? 30 : 84,
    bottom: bottomHeight + 10,
    left: 30,
  };

  return (
    <View style={[styles.page, { backgroundColor: colors.background }]}>
      <EventsMap
        map={map}
        first={scout.initialWindow}
        marks={scout.marks}
        pinPropsOf={scout.pinPropsOf}
        me={scout.ownPosition}
        radiusKm={scout.filter.radiusKm}
        selectedEvent={selectedEvent}
        onChoose={setSelectedEvent}
        hoveredEvent={scout.hoveredEvent}
        onAddress={setAddress}
        padding={padding}
      />
      {map.engine === undefined && (
        <View role="progressbar" aria-label="Scanning frequency..." style={styles.wait}>
          <ActivityIndicator color={colors.primary} size="large" />
          <Text variant="caption">Scanning frequency...</Text>
        </View>
      )}
      {onBack ? (
        <View
          onLayout={({ nativeEvent }) => setHeaderHeight(nativeEvent.layout.height)}
          style={[
            styles.head,
            { paddingTop: insets.top + SPACING.sm },
            gradient(
              `linear-gradient(180deg, ${colors.background} ${Math.round(100 - (100 * FADE_HEIGHT) / headerHeight)}%, ${alpha(colors.background, 0)} 100%)`,
            ),
          ]}
        >
          <ScoutHeader
            onBack={onBack}
            caption={
              list.isOutdated ? LOADING_CAPTION : eventCountCaption(list.total, scout.radiusKm, 'nearby')
            }
            actions={<ScoutMapControls scout={scout} />}
          />
          <ScoutFilters {...scout} setRadiusKm={(km) => void scout.setRadiusKm(km)} />
        </View>
      ) : (
        <View ref={controls} style={styles.controls}>
          <ScoutMapControls scout={scout} onZoom={(steps) => map.handle.current?.zoom(steps)} />
        </View>
      )}
      <View
        pointerEvents="box-none"
        onLayout={({ nativeEvent }) => setBottomHeight(nativeEvent.layout.height)}
        style={[
          styles.foot,
          isFullScreen
            ? [
                { paddingBottom: insets.bottom + SPACING.sm },
                gradient(
                  `linear-gradient(0deg, ${colors.background} 0%, ${alpha(colors.background, 0.8)} 55%, ${alpha(colors.background, 0)} 100%)`,
                ),
              ]
            : styles.besideFoot,
        ]}
      >
        {scout.marksFailed && <InlineError title="The map could not be refreshed" onRetry={scout.refresh} />}
        {isFullScreen && <PinLegend />}
        {selectedEvent && (
          <View style={!isFullScreen && styles.besideCard}>
            <MiniVibeCard
              event={selectedEvent}
              isPlanned={plan.isPlanned(selectedEvent.id)}
              onTogglePlan={() => plan.toggle(selectedEvent.id)}
              onView={() => onNavigateToEvent(selectedEvent)}
              onClose={() => setSelectedEvent(null)}
            />
          </View>
        )}
        {isFullScreen ? (
          <MapAttribution map={map} style={styles.middle} />
        ) : (
          <View style={styles.besideLine}>
            <View style={[styles.plate, { backgroundColor: colors.surface, borderColor: colors.line }]}>
              <PinLegend />
            </View>
            <View style={[styles.credit, { backgroundColor: alpha(colors.background, 0.8) }]}>
              <MapAttribution map={map} />
            </View>
          </View>
        )}
      </View>
      {address && (
        <EventsAtAddressSheet
          mark={address}
          filter={scout.filter}
          onNavigateToEvent={onNavigateToEvent}
          onClose={() => setAddress(null)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minWidth: 0, minHeight: 0, overflow: 'hidden' },
  wait: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
  },
  head: { position: 'absolute', top: 0, left: 0, right: 0, paddingBottom: FADE_HEIGHT },
  controls: { position: 'absolute', top: 16, right: 16 },
  foot: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: GUTTER,
    paddingTop: 28,
    gap: 12,
  },
  middle: { alignSelf: 'center' },
  besideFoot: { paddingHorizontal: 0, paddingTop: 0 },
  besideCard: { width: 400, maxWidth: '100%', alignSelf: 'center', paddingHorizontal: GUTTER },
  besideLine: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  plate: {
    borderRadius: 18,
    borderWidth: 1,
    paddingVertical: 8,
    paddingHorizontal: 14,
    margin: GUTTER,
    flexShrink: 1,
  },
  credit: { paddingVertical: 3, paddingHorizontal: 8 },
});

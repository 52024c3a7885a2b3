import { type RefObject, useState } from 'react';
import { ActivityIndicator, StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { MapMark } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { alpha, GUTTER, SPACING, useRoles } from '../../theme';
import { gradient } from '../../ui/gradient';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';
import { EventsMap, type MapState } from '../map/EventsMap';
import { MapFoot } from '../map/MapFoot';
import { AddressSheet } from './AddressSheet';
import { Legend } from './Legend';
import { MapControls } from './MapControls';
import { MiniVibeCard } from './MiniVibeCard';
import { ScoutFilters } from './ScoutFilters';
import { ScoutHead } from './ScoutHead';
import { countLine, FINDING } from './scoutChoices';
import type { Scout } from './useScout';

/** A pin stands over its place. */
const PIN = 48;
/** Below the controls, which no mark shines through, the head fades into the map. */
const FADE = 28;

interface Props {
  scout: Scout;
  map: MapState;
  /** Without it the map stands beside the list, which has the head and the way out. */
  onBack?: () => void;
  /** Where the keyboard enters it from the list. */
  controls?: RefObject<ViewInstance | null>;
  onNavigateToEvent: (event: Event) => void;
}

/** What is on around somebody, on a map. */
export function ScoutMap({ scout, map, onBack, controls, onNavigateToEvent }: Props) {
  const roles = useRoles();
  const insets = useSafeAreaInsets();
  const [head, setHead] = useState(170);
  const [foot, setFoot] = useState(100);
  const [address, setAddress] = useState<MapMark | null>(null);
  const { chosen, setChosen, plan, list } = scout;
  const isWhole = !!onBack;
  const padding = {
    top: (isWhole ? head : 0) + PIN,
    right: isWhole ? 30 : 84,
    bottom: foot + 10,
    left: 30,
  };

  return (
    <View style={[styles.page, { backgroundColor: roles.background }]}>
      <EventsMap
        map={map}
        first={scout.first}
        marks={scout.marks}
        lookOf={scout.lookOf}
        me={scout.here}
        radiusKm={scout.filter.radiusKm}
        chosen={chosen}
        onChoose={setChosen}
        pointed={scout.pointed}
        onAddress={setAddress}
        padding={padding}
      />
      {map.engine === undefined && (
        <View role="progressbar" aria-label="Scanning frequency..." style={styles.wait}>
          <ActivityIndicator color={roles.primary} size="large" />
          <Text variant="caption">Scanning frequency...</Text>
        </View>
      )}
      {onBack ? (
        <View
          onLayout={({ nativeEvent }) => setHead(nativeEvent.layout.height)}
          style={[
            styles.head,
            { paddingTop: insets.top + SPACING.sm },
            gradient(
              `linear-gradient(180deg, ${roles.background} ${Math.round(100 - (100 * FADE) / head)}%, ${alpha(roles.background, 0)} 100%)`,
            ),
          ]}
        >
          <ScoutHead
            onBack={onBack}
            line={list.isFormer ? FINDING : countLine(list.total, scout.radiusKm, 'nearby')}
            actions={<MapControls scout={scout} />}
          />
          <ScoutFilters {...scout} setRadiusKm={(km) => void scout.setRadiusKm(km)} />
        </View>
      ) : (
        <View ref={controls} style={styles.controls}>
          <MapControls scout={scout} onZoom={(steps) => map.handle.current?.zoom(steps)} />
        </View>
      )}
      <View
        pointerEvents="box-none"
        onLayout={({ nativeEvent }) => setFoot(nativeEvent.layout.height)}
        style={[
          styles.foot,
          isWhole
            ? [
                { paddingBottom: insets.bottom + SPACING.sm },
                gradient(
                  `linear-gradient(0deg, ${roles.background} 0%, ${alpha(roles.background, 0.8)} 55%, ${alpha(roles.background, 0)} 100%)`,
                ),
              ]
            : styles.besideFoot,
        ]}
      >
        {scout.marksFailed && <InlineError title="The map could not be renewed" onRetry={scout.renew} />}
        {isWhole && <Legend />}
        {chosen && (
          <View style={!isWhole && styles.besideCard}>
            <MiniVibeCard
              event={chosen}
              isPlanned={plan.isPlanned(chosen.id)}
              onTogglePlan={() => plan.toggle(chosen.id)}
              onView={() => onNavigateToEvent(chosen)}
              onClose={() => setChosen(null)}
            />
          </View>
        )}
        {isWhole ? (
          <MapFoot map={map} style={styles.middle} />
        ) : (
          <View style={styles.besideLine}>
            <View style={[styles.plate, { backgroundColor: roles.surface, borderColor: roles.line }]}>
              <Legend />
            </View>
            <View style={[styles.credit, { backgroundColor: alpha(roles.background, 0.8) }]}>
              <MapFoot map={map} />
            </View>
          </View>
        )}
      </View>
      {address && (
        <AddressSheet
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
  head: { position: 'absolute', top: 0, left: 0, right: 0, paddingBottom: FADE },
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

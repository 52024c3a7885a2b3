import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import Svg, { Line } from 'react-native-svg';
import { boundsOf, createProjection, type LatLon, latLonOf } from '../../core/geo';
import type { Event } from '../../data/records';
import { on, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { emoji } from './categoryIcons';
import { EventCallout } from './EventCallout';
import { OwnPositionPin } from './pins';
import { CALLOUT_WIDTH, calloutPosition } from './projection';

const PIN_SIZE = 36;
/** Minimum distance of points from the edges. */
const EDGE_PADDING = 24;
const GRID_LINES = ['25%', '50%', '75%'];

interface Props {
  events: Event[];
  userCoords: LatLon | null;
  isRoute: boolean;
  onSelectEvent: (event: Event) => void;
}

/** Canvas with the events' relative positions, for devices without a map engine. */
export function MapGrid({ events, userCoords, isRoute, onSelectEvent }: Props) {
  const colors = useColors();
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [calloutHeight, setCalloutHeight] = useState(0);

  const locatedEvents = events.flatMap((event) => {
    const spot = latLonOf(event);
    return spot ? [{ event, spot }] : [];
  });
  const bounds = boundsOf([...locatedEvents.map(({ spot }) => spot), ...(userCoords ? [userCoords] : [])]);
  const project = createProjection(
    bounds ?? { south: 0, west: 0, north: 0, east: 0 },
    width,
    height,
    EDGE_PADDING,
  );
  const pins = locatedEvents.map(({ event, spot }) => ({
    event,
    color: event.category_color || colors.primary,
    ...project(spot.lat, spot.lon),
  }));
  const me = userCoords && project(userCoords.lat, userCoords.lon);
  const selected = pins.find(({ event }) => event.id === selectedId);

  return (
    <View
      onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}
      style={[styles.canvas, { backgroundColor: colors.fill }]}
    >
      <Svg width="100%" height="100%" style={StyleSheet.absoluteFill}>
        {GRID_LINES.flatMap((lineOffset) => [
          <Line
            key={`row ${lineOffset}`}
            x1="0"
            x2="100%"
            y1={lineOffset}
            y2={lineOffset}
            stroke={colors.line}
          />,
          <Line
            key={`column ${lineOffset}`}
            y1="0"
            y2="100%"
            x1={lineOffset}
            x2={lineOffset}
            stroke={colors.line}
          />,
        ])}
        {isRoute &&
          pins
            .slice(1)
            .map((pin, before) => (
              <Line
                key={pin.event.id}
                x1={pins[before].x}
                y1={pins[before].y}
                x2={pin.x}
                y2={pin.y}
                stroke={colors.primary}
                strokeWidth={2}
                strokeDasharray="5 5"
                opacity={0.6}
              />
            ))}
        {selected && me && (
          <Line
            x1={me.x}
            y1={me.y}
            x2={selected.x}
            y2={selected.y}
            stroke={selected.color}
            strokeWidth={2.5}
            strokeDasharray="5 5"
            opacity={0.8}
          />
        )}
      </Svg>
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={() => setSelectedId(null)}
        style={StyleSheet.absoluteFill}
      />
      <View style={styles.compass}>
        <Text variant="over">N</Text>
        <Icon name="navigation" size={16} color="muted" />
      </View>
      {me && (
        <View style={[styles.own, { left: me.x - 22, top: me.y - 22 }]}>
          <OwnPositionPin />
        </View>
      )}
      {pins.map(({ event, color, x, y }) => {
        const isSelected = event === selected?.event;
        return (
          <PressableScale
            key={event.id}
            accessibilityLabel={event.title || 'Untitled Yolv'}
            accessibilityState={{ selected: isSelected }}
            hitSlop={4}
            onPress={() => setSelectedId(isSelected ? null : event.id)}
            style={[
              styles.pin,
              { left: x - PIN_SIZE / 2, top: y - PIN_SIZE / 2, backgroundColor: color },
              isSelected && styles.selected,
            ]}
          >
            <Text style={styles.emoji} color={on(color)} maxFontSizeMultiplier={1}>
              {emoji(event.category)}
            </Text>
          </PressableScale>
        );
      })}
      {selected && (
        <EventCallout
          event={selected.event}
          from={userCoords}
          onView={() => onSelectEvent(selected.event)}
          onHeight={setCalloutHeight}
          style={[
            styles.callout,
            calloutPosition(selected, { width, height }, calloutHeight),
            !calloutHeight && styles.unmeasured,
          ]}
        />
      )}
      {!pins.length && (
        <View style={styles.empty}>
          <Icon name="map-marker-off" material size={34} color="muted" />
          <Text variant="row" center>
            Events don't have coordinates yet
          </Text>
          <Text variant="caption" center>
            Addresses are shown in the list below
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  canvas: { flex: 1, overflow: 'hidden' },
  compass: { position: 'absolute', top: 12, right: 12, alignItems: 'center', pointerEvents: 'none' },
  own: { position: 'absolute' },
  pin: {
    position: 'absolute',
    width: PIN_SIZE,
    height: PIN_SIZE,
    borderRadius: PIN_SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  selected: {
    zIndex: 1,
    borderWidth: 2.5,
    borderColor: '#ffffff',
    boxShadow: '0px 4px 12px rgba(0,0,0,0.4)',
  },
  emoji: { fontSize: 17, lineHeight: 22 },
  callout: { position: 'absolute', width: CALLOUT_WIDTH, zIndex: 2 },
  unmeasured: { opacity: 0 },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 },
});

import {
  Camera,
  type CameraRef,
  Map as Engine,
  type StyleSpecification as EngineStyle,
  type MapRef,
  Marker,
} from '@maplibre/maplibre-react-native';
import { useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { MapWindow } from '../../core/geo';
import { MAP_TILES_URL } from '../../core/settings/settings';
import { haptics } from '../../device/haptics';
import type { SurfaceProps } from './surface';

/** Browsers write names in fonts of their own; phones fetch them from where the streets come from. */
const FONTS = MAP_TILES_URL && `${new URL(MAP_TILES_URL).origin}/fonts/{fontstack}/{range}.pbf`;

/** A press on a pin is told as one on the ground as well, and by an iPhone once more when the pin grows. */
const ECHO_MS = 500;

const boundsOf = ({ south, west, north, east }: MapWindow): [number, number, number, number] => [
  west,
  south,
  east,
  north,
];

/** The map engine of phones. */
export default function MapSurface({
  ref,
  first,
  last,
  look,
  pins,
  padding,
  onMoved,
  onPressGround,
  onStreetsMissing,
}: SurfaceProps) {
  const map = useRef<MapRef>(null);
  const camera = useRef<CameraRef>(null);
  const size = useRef({ width: 1, height: 1 });
  const pinPressedAt = useRef(0);
  /** An Android phone ends the app whose map is asked for something before it stands. */
  const stands = useRef(false);
  const [start] = useState(last ? { bounds: boundsOf(last) } : { bounds: boundsOf(first), padding });

  // Each engine brings its own copy of the same types.
  const style = (FONTS ? { ...look, glyphs: FONTS } : look) as object as EngineStyle;

  useImperativeHandle(
    ref,
    () => ({
      fit: (window, duration) => camera.current?.fitBounds(boundsOf(window), { padding, duration }),
      async reveal({ lat, lon }) {
        if (!stands.current) return;
        const [x, y] = (await map.current?.project([lon, lat])) ?? [0, 0];
        const { width, height } = size.current;
        const isFree =
          x > padding.left && x < width - padding.right && y > padding.top && y < height - padding.bottom;
        if (!isFree) camera.current?.easeTo({ center: [lon, lat], padding, duration: 380 });
      },
      async zoom(steps) {
        const zoom = stands.current ? await map.current?.getZoom() : undefined;
        if (zoom !== undefined) camera.current?.zoomTo(zoom + steps, { duration: 220 });
      },
    }),
    [padding],
  );

  return (
    <Engine
      ref={map}
      style={StyleSheet.absoluteFill}
      mapStyle={style}
      attribution={false}
      logo={false}
      compass={false}
      // Unless it is said, a page around the map takes the finger on Android.
      dragPan
      touchRotate={false}
      touchPitch={false}
      onLayout={({ nativeEvent }) => {
        size.current = nativeEvent.layout;
      }}
      onPress={() => {
        if (Date.now() - pinPressedAt.current > ECHO_MS) onPressGround?.();
      }}
      onDidFailLoadingMap={onStreetsMissing}
      onRegionDidChange={({ nativeEvent: { bounds } }) => {
        stands.current = true;
        const [west, south, east, north] = bounds;
        onMoved({ window: { south, west, north, east }, scale: (east - west) / size.current.width });
      }}
    >
      <Camera ref={camera} initialViewState={start} maxZoom={18} />
      {pins.map(({ key, spot, hasTip, above, view, onPress }) => (
        <Marker
          key={key}
          lngLat={[spot.lon, spot.lat]}
          anchor={hasTip ? 'bottom' : 'center'}
          onPress={() => {
            pinPressedAt.current = Date.now();
            haptics.light();
            onPress();
          }}
          style={{ zIndex: above ? 1 : 0 }}
        >
          {/* The engine puts it elsewhere than the layout has it: a finger would press it now and then, and twice. */}
          <View style={styles.view}>{view}</View>
        </Marker>
      ))}
    </Engine>
  );
}

const styles = StyleSheet.create({ view: { pointerEvents: 'none' } });

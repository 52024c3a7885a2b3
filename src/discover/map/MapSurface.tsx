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
import type { MapBounds } from '../../core/geo';
import { MAP_TILES_URL } from '../../core/settings/settings';
import { haptics } from '../../device/haptics';
import type { MapSurfaceProps } from './mapSurfaceTypes';

/** Browsers use their own fonts for labels; phones load them from the tile server. */
const FONTS_URL = MAP_TILES_URL && `${new URL(MAP_TILES_URL).origin}/fonts/{fontstack}/{range}.pbf`;

/** A tap on a pin also fires a tap on the map. iOS fires another one when the pin grows. */
const DUPLICATE_PRESS_MS = 500;

const toEngineBounds = ({ south, west, north, east }: MapBounds): [number, number, number, number] => [
  west,
  south,
  east,
  north,
];

export default function MapSurface({
  ref,
  first,
  last,
  mapStyle,
  pins,
  padding,
  onMoved,
  onPressGround,
  onStreetsMissing,
}: MapSurfaceProps) {
  const map = useRef<MapRef>(null);
  const camera = useRef<CameraRef>(null);
  const size = useRef({ width: 1, height: 1 });
  const pinPressedAt = useRef(0);
  /** Android: calling the map before it has loaded crashes the app. */
  const isLoaded = useRef(false);
  const [start] = useState(
    last ? { bounds: toEngineBounds(last) } : { bounds: toEngineBounds(first), padding },
  );

  // Both map engines include their own copy of the same types.
  const style = (FONTS_URL ? { ...mapStyle, glyphs: FONTS_URL } : mapStyle) as object as EngineStyle;

  useImperativeHandle(
    ref,
    () => ({
      fit: (window, duration) => camera.current?.fitBounds(toEngineBounds(window), { padding, duration }),
      async reveal({ lat, lon }) {
        if (!isLoaded.current) return;
        const [x, y] = (await map.current?.project([lon, lat])) ?? [0, 0];
        const { width, height } = size.current;
        const isFree =
          x > padding.left && x < width - padding.right && y > padding.top && y < height - padding.bottom;
        if (!isFree) camera.current?.easeTo({ center: [lon, lat], padding, duration: 380 });
      },
      async zoom(steps) {
        const zoom = isLoaded.current ? await map.current?.getZoom() : undefined;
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
      // Android: without this prop, a scrollable page around the map takes the gesture.
      dragPan
      touchRotate={false}
      touchPitch={false}
      onLayout={({ nativeEvent }) => {
        size.current = nativeEvent.layout;
      }}
      onPress={() => {
        if (Date.now() - pinPressedAt.current > DUPLICATE_PRESS_MS) onPressGround?.();
      }}
      onDidFailLoadingMap={onStreetsMissing}
      onRegionDidChange={({ nativeEvent: { bounds } }) => {
        isLoaded.current = true;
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
          {/* Not pressable: the engine draws the view in a different place than its layout, so taps would be missed or fire twice. */}
          <View style={styles.view}>{view}</View>
        </Marker>
      ))}
    </Engine>
  );
}

const styles = StyleSheet.create({ view: { pointerEvents: 'none' } });

import { Map as Engine, type LngLatBoundsLike, Marker, setWorkerUrl } from 'maplibre-gl';
import { useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import type { MapBounds } from '../../core/geo';
import type { MapPin, MapSurfaceProps } from './mapSurfaceTypes';

// Served from the app's own `public` folder.
setWorkerUrl('/map/maplibre-gl-worker.mjs');

/** Rules from the engine's style sheet that the app needs. */
const MAP_CSS = `
.maplibregl-map { position: absolute; inset: 0; overflow: hidden }
.maplibregl-canvas, .maplibregl-marker { position: absolute; top: 0; left: 0 }
.maplibregl-canvas-container { position: absolute; inset: 0; cursor: grab; user-select: none; touch-action: none }
.maplibregl-canvas-container:active { cursor: grabbing }
.maplibregl-marker { will-change: transform }
`;

function injectMapCss() {
  if (document.getElementById('map-rules')) return;
  const sheet = document.createElement('style');
  sheet.id = 'map-rules';
  sheet.textContent = MAP_CSS;
  document.head.append(sheet);
}

const toEngineBounds = ({ south, west, north, east }: MapBounds): LngLatBoundsLike => [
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
  onFail,
}: MapSurfaceProps) {
  const box = useRef<ViewInstance>(null);
  const visibleWindow = useRef(last);
  const [map, setMap] = useState<Engine | null>(null);
  const [isStyleLoaded, setStyleLoaded] = useState(false);

  const handleMove = useEffectEvent((engine: Engine) => {
    const bounds = engine.getBounds();
    const window = {
      south: bounds.getSouth(),
      west: bounds.getWest(),
      north: bounds.getNorth(),
      east: bounds.getEast(),
    };
    visibleWindow.current = window;
    onMoved({ window, scale: (window.east - window.west) / Math.max(1, engine.getContainer().clientWidth) });
  });
  const handlePressGround = useEffectEvent(() => onPressGround?.());
  const handleStreetsMissing = useEffectEvent(() => onStreetsMissing());

  const open = useEffectEvent(() => {
    injectMapCss();
    const engine = new Engine({
      container: box.current as unknown as HTMLElement,
      style: mapStyle,
      bounds: toEngineBounds(visibleWindow.current ?? first),
      fitBoundsOptions: { padding: visibleWindow.current ? 0 : padding },
      attributionControl: false,
      renderWorldCopies: false,
      pitchWithRotate: false,
      dragRotate: false,
      touchPitch: false,
      maxZoom: 18,
      locale: { 'Map.Title': 'Map' },
    });
    engine.touchZoomRotate.disableRotation();
    engine.keyboard.disableRotation();
    let hasStreets = false;
    engine.on('data', (event) => {
      if ('sourceId' in event && event.sourceId === 'streets' && 'tile' in event && event.tile)
        hasStreets = true;
    });
    engine.on('error', (event) => {
      if ((event as { sourceId?: string }).sourceId === 'streets' && !hasStreets) handleStreetsMissing();
    });
    engine.once('style.load', () => setStyleLoaded(true));
    engine.on('moveend', () => handleMove(engine));
    engine.on('click', ({ originalEvent }) => {
      if (originalEvent.target === engine.getCanvas()) handlePressGround();
    });
    return engine;
  });
  const handleFail = useEffectEvent(() => onFail());

  useEffect(() => {
    let engine: Engine;
    try {
      engine = open();
    } catch {
      handleFail();
      return;
    }
    setMap(engine);
    handleMove(engine);
    return () => {
      setMap(null);
      setStyleLoaded(false);
      engine.remove();
    };
  }, []);

  useEffect(() => {
    if (isStyleLoaded) map?.setStyle(mapStyle, { diff: true, validate: false });
  }, [map, isStyleLoaded, mapStyle]);

  useImperativeHandle(
    ref,
    () => ({
      fit: (window, duration) =>
        void map?.fitBounds(toEngineBounds(window), { padding, duration, maxZoom: 17 }),
      reveal({ lat, lon }) {
        if (!map) return;
        const { x, y } = map.project([lon, lat]);
        const { clientWidth, clientHeight } = map.getContainer();
        const isFree =
          x > padding.left &&
          x < clientWidth - padding.right &&
          y > padding.top &&
          y < clientHeight - padding.bottom;
        const offset: [number, number] = [
          (padding.left - padding.right) / 2,
          (padding.top - padding.bottom) / 2,
        ];
        if (!isFree) map.easeTo({ center: [lon, lat], offset, duration: 380 });
      },
      zoom: (steps) => void map?.easeTo({ zoom: map.getZoom() + steps, duration: 220 }),
    }),
    [map, padding],
  );

  return (
    <View style={StyleSheet.absoluteFill}>
      <View ref={box} style={StyleSheet.absoluteFill} />
      {map && pins.map((pin) => <MapMarker key={pin.key} map={map} pin={pin} />)}
    </View>
  );
}

function MapMarker({ map, pin: { spot, hasTip, above, view } }: { map: Engine; pin: MapPin }) {
  const [marker] = useState(
    () => new Marker({ element: document.createElement('div'), anchor: hasTip ? 'bottom' : 'center' }),
  );
  const { lat, lon } = spot;
  useLayoutEffect(() => {
    marker.setLngLat([lon, lat]).addTo(map);
  }, [marker, map, lat, lon]);
  useLayoutEffect(() => () => void marker.remove(), [marker]);
  useLayoutEffect(() => {
    marker.getElement().style.zIndex = above ? '1' : '';
  }, [marker, above]);
  return createPortal(view, marker.getElement());
}

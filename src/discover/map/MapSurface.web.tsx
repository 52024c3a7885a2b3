import { Map as Engine, type LngLatBoundsLike, Marker, setWorkerUrl } from 'maplibre-gl';
import { useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import type { MapWindow } from '../../core/geo';
import type { Pin, SurfaceProps } from './surface';

// Served beside the app.
setWorkerUrl('/map/maplibre-gl-worker.mjs');

/** What the engine needs of its own style sheet. */
const RULES = `
.maplibregl-map { position: absolute; inset: 0; overflow: hidden }
.maplibregl-canvas, .maplibregl-marker { position: absolute; top: 0; left: 0 }
.maplibregl-canvas-container { position: absolute; inset: 0; cursor: grab; user-select: none; touch-action: none }
.maplibregl-canvas-container:active { cursor: grabbing }
.maplibregl-marker { will-change: transform }
`;

function paint() {
  if (document.getElementById('map-rules')) return;
  const sheet = document.createElement('style');
  sheet.id = 'map-rules';
  sheet.textContent = RULES;
  document.head.append(sheet);
}

const boundsOf = ({ south, west, north, east }: MapWindow): LngLatBoundsLike => [west, south, east, north];

/** The map engine of browsers. */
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
  onFail,
}: SurfaceProps) {
  const box = useRef<ViewInstance>(null);
  const shown = useRef(last);
  const [map, setMap] = useState<Engine | null>(null);
  const [isDrawn, setDrawn] = useState(false);

  const tell = useEffectEvent((engine: Engine) => {
    const bounds = engine.getBounds();
    const window = {
      south: bounds.getSouth(),
      west: bounds.getWest(),
      north: bounds.getNorth(),
      east: bounds.getEast(),
    };
    shown.current = window;
    onMoved({ window, scale: (window.east - window.west) / Math.max(1, engine.getContainer().clientWidth) });
  });
  const pressGround = useEffectEvent(() => onPressGround?.());
  const missStreets = useEffectEvent(() => onStreetsMissing());

  const open = useEffectEvent(() => {
    paint();
    const engine = new Engine({
      container: box.current as unknown as HTMLElement,
      style: look,
      bounds: boundsOf(shown.current ?? first),
      fitBoundsOptions: { padding: shown.current ? 0 : padding },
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
      if ((event as { sourceId?: string }).sourceId === 'streets' && !hasStreets) missStreets();
    });
    engine.once('style.load', () => setDrawn(true));
    engine.on('moveend', () => tell(engine));
    engine.on('click', ({ originalEvent }) => {
      if (originalEvent.target === engine.getCanvas()) pressGround();
    });
    return engine;
  });
  const fail = useEffectEvent(() => onFail());

  useEffect(() => {
    let engine: Engine;
    try {
      engine = open();
    } catch {
      fail();
      return;
    }
    setMap(engine);
    tell(engine);
    return () => {
      setMap(null);
      setDrawn(false);
      engine.remove();
    };
  }, []);

  useEffect(() => {
    if (isDrawn) map?.setStyle(look, { diff: true, validate: false });
  }, [map, isDrawn, look]);

  useImperativeHandle(
    ref,
    () => ({
      fit: (window, duration) => void map?.fitBounds(boundsOf(window), { padding, duration, maxZoom: 17 }),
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
      {map && pins.map((pin) => <Placed key={pin.key} map={map} pin={pin} />)}
    </View>
  );
}

function Placed({ map, pin: { spot, hasTip, above, view } }: { map: Engine; pin: Pin }) {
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

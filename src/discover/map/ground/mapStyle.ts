import type { LayerSpecification, SourceSpecification, StyleSpecification } from 'maplibre-gl';
import shapes from '../../../../assets/land.json';
import type { LatLon } from '../../../core/geo';
import { withKmUnit } from '../../../core/text/numbers';
import { alpha, blendOver, type Colors } from '../../../theme';
import {
  areaOutsideCircle,
  areaOutsideShapes,
  circleOutline,
  type LonLat,
  labelledPoint,
  lines,
} from './shapes';
import type { StreetTiles } from './streetTiles';
import { townLabels } from './townLabels';

const SEA_SHAPE = areaOutsideShapes(shapes.land.coordinates as LonLat[][][]);
const DISTANCE_RINGS_KM = [1, 5, 25];
const FONT = ['Noto Sans Bold'];

/** Returns the map's colours for the current theme. All are less bright than the pins. */
function mapColorsOf({ background, text, dark, success, info }: Colors) {
  const landColor = blendOver(alpha(text, 0.035), background);
  const blendText = (strength: number) => blendOver(alpha(text, strength), background);
  return {
    ground: landColor,
    street: blendText(0.095),
    road: blendText(0.2),
    mainRoad: blendText(0.27),
    motorway: blendOver(alpha('#d4a72c', dark ? 0.5 : 0.6), background),
    park: blendOver(alpha(success, 0.17), background),
    water: blendOver(alpha(info, 0.36), background),
    building: blendText(0.06),
    line: blendText(0.27),
    name: blendText(0.66),
    townName: blendText(0.86),
  };
}
type MapColors = ReturnType<typeof mapColorsOf>;

const nameLayer = (id: string, source: string, rest: object, colour: string, size: unknown, rim: string) =>
  ({
    id,
    type: 'symbol',
    source,
    ...rest,
    layout: {
      'text-field': ['coalesce', ['get', 'name:latin'], ['get', 'name']],
      'text-font': FONT,
      'text-size': size,
      'text-max-width': 8,
      ...(rest as { layout?: object }).layout,
    },
    paint: { 'text-color': colour, 'text-halo-color': rim, 'text-halo-width': 1.5 },
  }) as LayerSpecification;

const ROAD_LAYERS: [
  id: string,
  classes: string[],
  colour: keyof MapColors,
  from: number,
  widths: number[],
][] = [
  ['paths', ['path', 'track'], 'street', 14, [14, 0.6, 18, 2]],
  ['side streets', ['minor', 'service', 'tertiary'], 'street', 11, [11, 0.4, 14, 1.6, 18, 12]],
  ['roads', ['secondary'], 'road', 9, [9, 0.5, 14, 2.6, 18, 16]],
  ['main roads', ['primary', 'trunk'], 'mainRoad', 6, [6, 0.5, 10, 1.4, 14, 3.6, 18, 20]],
  ['motorways', ['motorway'], 'motorway', 4, [4, 0.6, 10, 2, 14, 4.5, 18, 24]],
];

/** Returns the layers for vector tiles in the OpenMapTiles schema. */
function streetLayers(mapColors: MapColors): LayerSpecification[] {
  const sourceOf = (layer: string) => ({ source: 'streets', 'source-layer': layer });
  const isClass = (classes: string[]) => ['match', ['get', 'class'], classes, true, false];
  const fill = (id: string, layer: string, colour: string, filter?: unknown) =>
    ({
      id,
      type: 'fill',
      ...sourceOf(layer),
      ...(filter ? { filter } : {}),
      paint: { 'fill-color': colour },
    }) as LayerSpecification;
  return [
    fill('green', 'landcover', mapColors.park, isClass(['grass', 'wood'])),
    fill('parks', 'park', mapColors.park),
    fill('water', 'water', mapColors.water),
    {
      id: 'rivers',
      type: 'line',
      ...sourceOf('waterway'),
      paint: { 'line-color': mapColors.water, 'line-width': 1 },
    },
    { ...fill('buildings', 'building', mapColors.building), minzoom: 14 } as LayerSpecification,
    ...ROAD_LAYERS.map(
      ([id, classes, colour, minzoom, widths]) =>
        ({
          id,
          type: 'line',
          ...sourceOf('transportation'),
          minzoom,
          filter: isClass(classes),
          layout: { 'line-cap': 'round', 'line-join': 'round' },
          paint: {
            'line-color': mapColors[colour],
            'line-width': ['interpolate', ['exponential', 1.4], ['zoom'], ...widths],
          },
        }) as LayerSpecification,
    ),
    {
      id: 'railways',
      type: 'line',
      ...sourceOf('transportation'),
      minzoom: 11,
      filter: isClass(['rail']) as never,
      paint: { 'line-color': mapColors.road, 'line-width': 1.2, 'line-dasharray': [6, 2] },
    },
    {
      id: 'borders',
      type: 'line',
      ...sourceOf('boundary'),
      filter: ['<=', ['get', 'admin_level'], 4] as never,
      paint: { 'line-color': mapColors.line, 'line-width': 1, 'line-dasharray': [4, 2] },
    },
    nameLayer(
      'street names',
      'streets',
      { 'source-layer': 'transportation_name', minzoom: 14, layout: { 'symbol-placement': 'line' } },
      mapColors.name,
      12,
      mapColors.ground,
    ),
    nameLayer(
      'parts of towns',
      'streets',
      {
        'source-layer': 'place',
        minzoom: 11,
        filter: isClass(['suburb', 'neighbourhood', 'quarter', 'village', 'hamlet']),
      },
      mapColors.name,
      12,
      mapColors.ground,
    ),
    nameLayer(
      'towns',
      'streets',
      {
        'source-layer': 'place',
        filter: isClass(['city', 'town']),
        layout: { 'symbol-sort-key': ['coalesce', ['get', 'rank'], 20] },
      },
      mapColors.townName,
      13,
      mapColors.ground,
    ),
  ];
}

/** Returns the layers for the offline map included in the app. */
function offlineLayers(mapColors: MapColors): LayerSpecification[] {
  return [
    { id: 'sea', type: 'fill', source: 'sea', paint: { 'fill-color': mapColors.water } },
    { id: 'coast', type: 'line', source: 'land', paint: { 'line-color': mapColors.line, 'line-width': 1 } },
    {
      id: 'borders',
      type: 'line',
      source: 'borders',
      paint: { 'line-color': mapColors.line, 'line-width': 1, 'line-dasharray': [4, 2] },
    },
    {
      id: 'rings',
      type: 'line',
      source: 'rings',
      paint: { 'line-color': mapColors.line, 'line-width': 1 },
    },
    nameLayer(
      'towns',
      'towns',
      {
        filter: ['>=', ['zoom'], ['get', 'from']],
        layout: { 'symbol-sort-key': ['get', 'size'] },
      },
      mapColors.townName,
      ['match', ['get', 'size'], 0, 14, 12],
      mapColors.ground,
    ),
    nameLayer('ring names', 'ring names', {}, mapColors.name, 12, mapColors.ground),
  ];
}

const geojsonSource = (features: unknown[]) =>
  ({ type: 'geojson', data: { type: 'FeatureCollection', features } }) as SourceSpecification;

const shapeSource = (geometry: unknown) => geojsonSource([{ type: 'Feature', properties: {}, geometry }]);

interface MapStyleContent {
  streets: StreetTiles | null;
  /** Positions of pins; town names there are hidden. */
  marks: LatLon[];
  me: LatLon | null;
  /** The area outside this radius is darkened. */
  radiusKm: number | null;
  /** Stops connected by a line. */
  route?: LatLon[];
  /** Line to the selected event. */
  way?: { spots: [LatLon, LatLon]; color: string } | null;
}

const path = (spots: LatLon[]) => lines([spots.map(({ lat, lon }) => [lon, lat] as [number, number])]);

/** Returns the map's style without pins, for browsers and phones. */
export function mapStyle(
  colors: Colors,
  { streets, marks, me, radiusKm, route = [], way }: MapStyleContent,
): StyleSpecification {
  const mapColors = mapColorsOf(colors);
  const rings = me && !streets ? DISTANCE_RINGS_KM.map((km) => [km, circleOutline(me, km)] as const) : [];
  const dashed = (id: string, color: string, width: number, strength: number) =>
    ({
      id,
      type: 'line',
      source: id,
      layout: { 'line-cap': 'round' },
      paint: {
        'line-color': color,
        'line-width': width,
        'line-opacity': strength,
        'line-dasharray': [2, 2.4],
      },
    }) as LayerSpecification;
  return {
    version: 8,
    sources: {
      ...(streets
        ? { streets: { type: 'vector', tiles: streets.tiles, maxzoom: streets.maxzoom } }
        : {
            land: shapeSource(shapes.land),
            sea: geojsonSource([SEA_SHAPE]),
            borders: shapeSource(shapes.borders),
            towns: geojsonSource(townLabels),
            rings: geojsonSource([lines(rings.map(([, ring]) => ring))]),
            'ring names': geojsonSource(rings.map(([km, [top]]) => labelledPoint(withKmUnit(km), top))),
          }),
      reach: geojsonSource(me && radiusKm ? [areaOutsideCircle(me, radiusKm)] : []),
      edge: geojsonSource(me && radiusKm ? [lines([circleOutline(me, radiusKm)])] : []),
      route: geojsonSource(route.length > 1 ? [path(route)] : []),
      way: geojsonSource(way ? [path(way.spots)] : []),
      me: geojsonSource(me ? [labelledPoint('', [me.lon, me.lat])] : []),
      marks: geojsonSource(marks.map(({ lat, lon }) => labelledPoint('●', [lon, lat]))),
    },
    layers: [
      // Use the land colour as background: the GeoJSON shapes load later.
      { id: 'background', type: 'background', paint: { 'background-color': mapColors.ground } },
      ...(streets ? streetLayers(mapColors) : offlineLayers(mapColors)),
      {
        id: 'reach',
        type: 'fill',
        source: 'reach',
        paint: { 'fill-color': colors.background, 'fill-opacity': 0.5 },
      },
      {
        id: 'edge',
        type: 'line',
        source: 'edge',
        paint: { 'line-color': colors.primary, 'line-width': 1.5 },
      },
      dashed('route', colors.primary, 2, 0.6),
      dashed('way', way?.color ?? colors.primary, 2.5, 0.8),
      // Draw the viewer's position below the pins, where it can't intercept taps on events at the same place.
      {
        id: 'around me',
        type: 'circle',
        source: 'me',
        paint: { 'circle-radius': 22, 'circle-color': colors.primary, 'circle-opacity': 0.25 },
      },
      {
        id: 'me',
        type: 'circle',
        source: 'me',
        paint: {
          'circle-radius': 7,
          'circle-color': colors.primary,
          'circle-stroke-width': 3,
          'circle-stroke-color': '#ffffff',
        },
      },
      {
        id: 'marks',
        type: 'symbol',
        source: 'marks',
        layout: {
          'text-field': ['get', 'name'],
          'text-font': FONT,
          'text-size': 44,
          'text-allow-overlap': true,
        },
        paint: { 'text-opacity': 0 },
      },
    ],
  };
}

import { render } from '@testing-library/react-native';
import { createElement, createRef, type Ref, useImperativeHandle } from 'react';
import { Text } from 'react-native';
import type { Event } from '../../data/records';
import { toMapMark } from './clusterMarks';
import { EventsMap, type EventsMapState } from './EventsMap';
import { mapStyle } from './ground/mapStyle';
import MapSurface from './MapSurface';
import type { MapHandle, MapSurfaceProps } from './mapSurfaceTypes';

const mockEngine = { getZoom: jest.fn(async () => 9), project: jest.fn(async () => [1, 1]) };
function MockMap({ ref, ...props }: { ref: Ref<object> }) {
  useImperativeHandle(ref, () => mockEngine);
  return createElement('Map', props);
}
jest.mock('@maplibre/maplibre-react-native', () => ({ Map: MockMap, Marker: 'Marker', Camera: 'Camera' }));

const surface = {
  first: { south: -26, west: 28, north: -25, east: 29 },
  mapStyle: { version: 8, sources: {}, layers: [] },
  pins: [],
  padding: { top: 0, right: 0, bottom: 0, left: 0 },
  onMoved: () => {},
  onStreetsMissing: () => {},
  onFail: () => {},
} satisfies MapSurfaceProps;

test('does not call the map before it has loaded (crashes Android)', async () => {
  const handle = createRef<MapHandle>();
  const view = render(<MapSurface {...surface} ref={handle} />);
  const press = async () => {
    await handle.current?.zoom(1);
    await handle.current?.reveal({ lat: -25.5, lon: 28.5 });
    return mockEngine.getZoom.mock.calls.length + mockEngine.project.mock.calls.length;
  };
  expect(await press()).toBe(0);
  const [map] = view.UNSAFE_root.findAll(({ type }) => String(type) === 'Map');
  map.props.onRegionDidChange({ nativeEvent: { bounds: [28, -26, 29, -25] } });
  expect(await press()).toBe(2);
});

test('a tap on a pin fires once and not on the map', () => {
  jest.useFakeTimers();
  const pressed: string[] = [];
  const view = render(
    <MapSurface
      {...surface}
      pins={[
        {
          key: 'event',
          spot: { lat: -25.5, lon: 28.5 },
          view: <Text onPress={() => pressed.push('view')}>Event</Text>,
          onPress: () => pressed.push('pin'),
        },
      ]}
      onPressGround={() => pressed.push('ground')}
    />,
  );
  const emit = (kind: string) =>
    view.UNSAFE_root.findAll(({ type }) => String(type) === kind)[0].props.onPress();
  // A tap on a marker bubbles up to the map.
  emit('Marker');
  emit('Map');
  expect(pressed).toEqual(['pin']);
  jest.advanceTimersByTime(1000);
  emit('Map');
  expect(pressed).toEqual(['pin', 'ground']);
});

test('draws the own position on the map, where pins stay tappable', () => {
  const here = { lat: -26.2, lon: 28.04 };
  const renderedSurface = jest.fn((_: MapSurfaceProps) => null);
  const map = { engine: { Surface: renderedSurface, mapStyle }, handle: {}, view: null, streets: null };
  render(
    <EventsMap
      map={map as unknown as EventsMapState}
      first={{ south: -27, west: 28, north: -26, east: 29 }}
      marks={[toMapMark({ id: 'party' } as Event, here)]}
      pinPropsOf={() => ({})}
      me={here}
      selectedEvent={null}
      onChoose={() => {}}
      padding={{ top: 0, right: 0, bottom: 0, left: 0 }}
    />,
  );
  const [{ pins, mapStyle: look }] = renderedSurface.mock.lastCall!;
  expect(pins.map(({ key }) => key)).toEqual(['party']);
  expect(JSON.stringify(look.sources.me)).toContain('[28.04,-26.2]');
});

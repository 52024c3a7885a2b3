import { render } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { Event } from '../../data/records';
import { EventsMap, type MapState } from './EventsMap';
import { mapStyle } from './ground/mapStyle';
import { markOf } from './groupMarks';
import MapSurface from './MapSurface';
import type { SurfaceProps } from './surface';

jest.mock('@maplibre/maplibre-react-native', () => ({ Map: 'Map', Marker: 'Marker', Camera: 'Camera' }));

test('a pin is pressed once, and the ground below it is not', () => {
  jest.useFakeTimers();
  const pressed: string[] = [];
  const view = render(
    <MapSurface
      first={{ south: -26, west: 28, north: -25, east: 29 }}
      look={{ version: 8, sources: {}, layers: [] }}
      pins={[
        {
          key: 'event',
          spot: { lat: -25.5, lon: 28.5 },
          view: <Text onPress={() => pressed.push('view')}>Event</Text>,
          onPress: () => pressed.push('pin'),
        },
      ]}
      padding={{ top: 0, right: 0, bottom: 0, left: 0 }}
      onMoved={() => {}}
      onPressGround={() => pressed.push('ground')}
      onStreetsMissing={() => {}}
      onFail={() => {}}
    />,
  );
  const tell = (kind: string) =>
    view.UNSAFE_root.findAll(({ type }) => String(type) === kind)[0].props.onPress();
  // A press on a marker goes up to the map.
  tell('Marker');
  tell('Map');
  expect(pressed).toEqual(['pin']);
  jest.advanceTimersByTime(1000);
  tell('Map');
  expect(pressed).toEqual(['pin', 'ground']);
});

test('whoever stands at an event can press its pin: their own place is drawn on the ground', () => {
  const here = { lat: -26.2, lon: 28.04 };
  const drawn = jest.fn((_: SurfaceProps) => null);
  const map = { engine: { Surface: drawn, mapStyle }, handle: {}, view: null, streets: null };
  render(
    <EventsMap
      map={map as unknown as MapState}
      first={{ south: -27, west: 28, north: -26, east: 29 }}
      marks={[markOf({ id: 'party' } as Event, here)]}
      lookOf={() => ({})}
      me={here}
      chosen={null}
      onChoose={() => {}}
      padding={{ top: 0, right: 0, bottom: 0, left: 0 }}
    />,
  );
  const [{ pins, look }] = drawn.mock.lastCall!;
  expect(pins.map(({ key }) => key)).toEqual(['party']);
  expect(JSON.stringify(look.sources.me)).toContain('[28.04,-26.2]');
});

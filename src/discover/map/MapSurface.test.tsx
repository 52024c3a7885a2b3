import { render } from '@testing-library/react-native';
import { Text } from 'react-native';
import MapSurface from './MapSurface';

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

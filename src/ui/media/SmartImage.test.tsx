import { act, fireEvent, render } from '@testing-library/react-native';
import { Image } from 'expo-image';
import { backendReconnected } from '../../core/backend/connectionSignals';
import { Icon } from '../Icon';
import { SmartImage } from './SmartImage';

test('a picture that failed gives way to the icon, and its successor is tried afresh', () => {
  const onError = jest.fn();
  const view = render(<SmartImage source="https://a.example/gone.png" onError={onError} />);
  fireEvent(view.UNSAFE_getByType(Image), 'error', { error: 'gone' });
  expect(view.UNSAFE_queryByType(Image)).toBeNull();
  expect(onError).toHaveBeenCalledTimes(1);

  view.rerender(<SmartImage source={{ uri: 'https://a.example/new.png' }} onError={onError} />);
  expect(view.UNSAFE_getByType(Image).props.source).toEqual({ uri: 'https://a.example/new.png' });

  view.rerender(<SmartImage source="https://a.example/gone.png" onError={onError} />);
  expect(view.UNSAFE_queryByType(Image)).not.toBeNull();
});

test('a picture that failed without signal comes with it', () => {
  const view = render(<SmartImage source="https://a.example/poster.png" />);
  fireEvent(view.UNSAFE_getByType(Image), 'error', { error: 'offline' });
  expect(view.UNSAFE_queryByType(Image)).toBeNull();
  act(() => backendReconnected.emit());
  expect(view.UNSAFE_queryByType(Image)).not.toBeNull();
});

test.each([
  [undefined, undefined, 20],
  [{}, { width: 300 }, 28],
  ['', [{ width: 90 }, { width: 30 }], 10],
])('without a picture: source %p, style %p, icon of %p', (source, style, size) => {
  const view = render(<SmartImage source={source} style={style} />);
  expect(view.UNSAFE_getByType(Icon).props.size).toBe(size);
});

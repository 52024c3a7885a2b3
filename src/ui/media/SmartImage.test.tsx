import { act, fireEvent, render } from '@testing-library/react-native';
import { Image } from 'expo-image';
import { backendReconnected } from '../../core/backend/connectionSignals';
import { Icon } from '../Icon';
import { SmartImage } from './SmartImage';

test('shows an icon after an error, and tries a new source', () => {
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

test('loads a failed picture again after a reconnect', () => {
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
])('fallback for source %p with style %p: icon size %p', (source, style, size) => {
  const view = render(<SmartImage source={source} style={style} />);
  expect(view.UNSAFE_getByType(Icon).props.size).toBe(size);
});

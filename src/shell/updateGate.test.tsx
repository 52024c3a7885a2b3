import { fireEvent, screen } from '@testing-library/react-native';
import { Linking } from 'react-native';
import { backendClient } from '../core/backend/backendClient';
import { Text } from '../ui/Text';
import { renderInApp } from '../ui/testing';
import { UpdateGate } from './UpdateGate';

const app = (
  <UpdateGate>
    <Text>The feed</Text>
  </UpdateGate>
);
const respond = (result: object) =>
  jest.spyOn(backendClient, 'rpc').mockReturnValue(Promise.resolve(result) as never);

test('a retired release leads to the store; others start, also without a connection', async () => {
  respond({ data: null, error: { message: 'Failed to fetch' } });
  await renderInApp(app);
  expect(screen.getByText('The feed')).toBeTruthy();
  screen.unmount();

  respond({ data: 'https://store.example/app', error: null });
  const openURL = jest.spyOn(Linking, 'openURL').mockResolvedValue();
  await renderInApp(app);
  fireEvent.press(await screen.findByRole('button', { name: 'Update' }));
  expect(openURL).toHaveBeenCalledWith('https://store.example/app');
  expect(screen.queryByText('The feed')).toBeNull();
});

import { act, renderHook } from '@testing-library/react-native';
import { requestsRecovered } from '../../../core/backend/connectionSignals';
import { useStreetTiles } from './streetTiles';

test('loads street tiles after the connection recovers', async () => {
  const failingFetch = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const { result } = renderHook(useStreetTiles);
  await act(async () => {});
  expect(result.current.streets).toBeNull();
  const tiles = ['https://tiles.example/{z}/{x}/{y}.pbf'];
  failingFetch.mockResolvedValue({ ok: true, json: async () => ({ tiles }) } as Response);
  await act(async () => requestsRecovered.emit());
  expect(result.current.streets?.tiles).toEqual(tiles);
});

import { act, renderHook } from '@testing-library/react-native';
import { requestsRecovered } from '../../../core/backend/connectionSignals';
import { useStreetTiles } from './streetTiles';

test('streets that a full network held back come while the map stands open', async () => {
  const asked = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const { result } = renderHook(useStreetTiles);
  await act(async () => {});
  expect(result.current.streets).toBeNull();
  const tiles = ['https://tiles.example/{z}/{x}/{y}.pbf'];
  asked.mockResolvedValue({ ok: true, json: async () => ({ tiles }) } as Response);
  await act(async () => requestsRecovered.emit());
  expect(result.current.streets?.tiles).toEqual(tiles);
});

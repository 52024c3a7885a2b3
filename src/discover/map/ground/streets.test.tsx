import { act, renderHook } from '@testing-library/react-native';
import { shortBreak } from '../../../core/backend/backAgain';
import { useStreets } from './streets';

test('streets that a full network held back come while the map stands open', async () => {
  const asked = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const { result } = renderHook(useStreets);
  await act(async () => {});
  expect(result.current.streets).toBeNull();
  const tiles = ['https://tiles.example/{z}/{x}/{y}.pbf'];
  asked.mockResolvedValue({ ok: true, json: async () => ({ tiles }) } as Response);
  await act(async () => shortBreak.tell());
  expect(result.current.streets?.tiles).toEqual(tiles);
});

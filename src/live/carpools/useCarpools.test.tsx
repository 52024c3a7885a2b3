import { act, renderHook, waitFor } from '@testing-library/react-native';
import type { WriteResult } from '../../core/backend/requests';
import { type CarpoolOffer, Carpools } from '../../data/events/night/carpools';
import { useCarpools } from './useCarpools';

jest.mock('../../eventkit/useEventBroadcasts', () => ({ useEventBroadcasts: () => {} }));

test('counts a requested seat until the server shows it as free', async () => {
  const offer = { id: 'lift', my_request_status: null, seats_taken: 0 } as CarpoolOffer;
  const read = jest.spyOn(Carpools, 'fetch').mockResolvedValue([offer]);
  let store = (_: WriteResult<never>) => {};
  jest.spyOn(Carpools, 'request').mockReturnValue(
    new Promise((resolve) => {
      store = resolve;
    }),
  );
  const { result } = await renderHook(() => useCarpools('party', 'lebo'));
  const shown = () => result.current.offers.map((one) => [one.my_request_status, one.seats_taken]);
  await waitFor(() => expect(shown()).toEqual([[null, 0]]));
  let pendingRequest: Promise<void> | undefined;
  await act(async () => {
    pendingRequest = result.current.request(offer);
  });
  expect(shown()).toEqual([[null, 0]]);
  await act(() => {
    store({ isStored: true });
    return pendingRequest;
  });
  // A read that started before the request doesn't contain it.
  await act(async () => result.current.reload());
  expect(shown()).toEqual([['pending', 1]]);

  read.mockResolvedValue([{ ...offer, my_request_status: 'pending', seats_taken: 1 }]);
  await act(async () => result.current.reload());
  expect(shown()).toEqual([['pending', 1]]);
  // The viewer isn't going any more, so the seat is free.
  read.mockResolvedValue([offer]);
  await act(async () => result.current.reload());
  expect(shown()).toEqual([[null, 0]]);
});

test('shows the rider’s carpool when the app starts offline', async () => {
  const ride = { id: 'ride', my_request_status: 'accepted', seats_taken: 1 } as CarpoolOffer;
  const read = jest
    .spyOn(Carpools, 'fetch')
    .mockResolvedValue([ride, { ...ride, id: 'other', my_request_status: null }]);
  const first = await renderHook(() => useCarpools('festival', 'lebo'));
  await waitFor(() => expect(first.result.current.offers).toHaveLength(2));
  await first.unmount();
  read.mockResolvedValue(undefined);
  const { result } = await renderHook(() => useCarpools('festival', 'lebo'));
  await waitFor(() => expect(result.current).toMatchObject({ offers: [ride], cachedAt: expect.any(Number) }));
});

import { renderHook } from '@testing-library/react-native';
import { usePlayers } from '../../ui/media/usePlayers';
import { placesAt } from './Deck';

jest.mock('../../core/settings/platform', () => ({ PLATFORM: 'android' }));
jest.mock('../../ui/media/player', () => ({
  createPlayer() {
    const player = { isThere: true, end: () => (player.isThere = false) };
    return player;
  },
}));

test('an Android phone gives each player back after a few reels, and none that is in view or beside it', () => {
  const pagesOf = new Map<unknown, Set<number>>();
  const known = new Map<number, unknown>();
  const { result, rerender } = renderHook(({ turn }: { turn: number }) => usePlayers(placesAt(turn)), {
    initialProps: { turn: 0 },
  });
  const turns = [...Array(200).keys(), 198, 197, 180, 179, 178, 179, 180, 181];
  for (const turn of turns) {
    rerender({ turn });
    const places = placesAt(turn);
    expect(places[((turn % 3) + 3) % 3]).toBe(turn);
    for (const [frame, player] of result.current.entries()) {
      const place = places[frame];
      expect(player).toMatchObject({ isThere: true });
      if (known.has(place)) expect(player).toBe(known.get(place));
      pagesOf.set(player, (pagesOf.get(player) ?? new Set()).add(place));
    }
    known.clear();
    for (const [frame, player] of result.current.entries()) known.set(places[frame], player);
  }
  expect(Math.max(...[...pagesOf.values()].map((pages) => pages.size))).toBeLessThan(30);
});

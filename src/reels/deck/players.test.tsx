import { renderHook } from '@testing-library/react-native';
import { usePlayerPool } from '../../ui/media/usePlayers';
import { itemIndexesAt } from './SwipeDeck';

jest.mock('../../core/settings/platform', () => ({ PLATFORM: 'android' }));
jest.mock('../../ui/media/player', () => ({
  createPlayer() {
    const player = { isThere: true, end: () => (player.isThere = false) };
    return player;
  },
}));

test('replaces Android players regularly, but never visible or adjacent ones', () => {
  const pagesOf = new Map<unknown, Set<number>>();
  const playerByIndex = new Map<number, unknown>();
  const { result, rerender } = renderHook(
    ({ turn }: { turn: number }) => usePlayerPool(itemIndexesAt(turn)),
    {
      initialProps: { turn: 0 },
    },
  );
  const turns = [...Array(200).keys(), 198, 197, 180, 179, 178, 179, 180, 181];
  for (const turn of turns) {
    rerender({ turn });
    const itemIndexes = itemIndexesAt(turn);
    expect(itemIndexes[((turn % 3) + 3) % 3]).toBe(turn);
    for (const [frame, player] of result.current.entries()) {
      const itemIndex = itemIndexes[frame];
      expect(player).toMatchObject({ isThere: true });
      if (playerByIndex.has(itemIndex)) expect(player).toBe(playerByIndex.get(itemIndex));
      pagesOf.set(player, (pagesOf.get(player) ?? new Set()).add(itemIndex));
    }
    playerByIndex.clear();
    for (const [frame, player] of result.current.entries()) playerByIndex.set(itemIndexes[frame], player);
  }
  expect(Math.max(...[...pagesOf.values()].map((pages) => pages.size))).toBeLessThan(30);
});

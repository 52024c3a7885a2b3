import AsyncStorage from '@react-native-async-storage/async-storage';
import { parseReelMetadata } from './reelMetadata';

test('keeps a preference that is set before the stored ones load', async () => {
  await AsyncStorage.setItem('@zuzez_reels_player_state', '{"speed":2,"autoAdvance":true}');
  const { ReelsPreferences } = await import('./reelsPreferences');
  await ReelsPreferences.updatePreference('speed', 0.5);
  expect(ReelsPreferences.getPreferences()).toMatchObject({ speed: 0.5, autoAdvance: true, zoomLevel: 1 });
  const stored = JSON.parse((await AsyncStorage.getItem('@zuzez_reels_player_state')) ?? '');
  expect(stored).toEqual(ReelsPreferences.getPreferences());
});

test.each([
  ['not json', { filter: 'none', trim: { start: 0, end: 60 } }],
  ['{"filter":"sepia"}', { filter: 'sepia', vibeColor: '#00f2ff' }],
  [{ trim: { start: 5 } }, { trim: { start: 5 }, vibeIntensity: 70 }],
  [null, { stickers: [] }],
  [
    { stickers: 5, trim: 'all', filter: {} },
    { stickers: [], trim: { start: 0, end: 60 }, filter: 'none' },
  ],
  [{ stickers: [null, { text: 'Hi', y: 7 }] }, { stickers: [{ text: 'Hi', y: 0.4, style: 'glow' }] }],
])('parseReelMetadata: %j', (stored, expected) => expect(parseReelMetadata(stored)).toMatchObject(expected));

test('notifies the other listeners when one throws', async () => {
  const { ReelsObservers } = await import('../kit/observers');
  const logged = jest.spyOn(console, 'error').mockImplementation(() => {});
  const listener = jest.fn();
  ReelsObservers.subscribe('reel_saved_changed', () => {
    throw new Error('broken');
  });
  const end = ReelsObservers.subscribe('reel_saved_changed', listener);
  ReelsObservers.subscribe('reel_saved_changed', listener);
  ReelsObservers.notify('reel_saved_changed', { reelId: 'r', isSaved: true });
  expect(listener).toHaveBeenCalledTimes(1);
  end();
  ReelsObservers.notify('reel_saved_changed', { reelId: 'r', isSaved: false });
  expect(listener).toHaveBeenCalledTimes(1);
  expect(logged).toHaveBeenCalledWith('Observer error:', expect.any(Error));
});

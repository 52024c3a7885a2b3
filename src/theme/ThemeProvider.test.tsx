/*
 * Covers which theme `ThemeProvider` settles on from the device, the profile and the user's own
 * pick, and how long an overlay lasts. Device storage is used through its real interface, while
 * the profile calls are mocked.
 */
import { act, renderHook } from '@testing-library/react-native';
import { storage } from '../core/store/storage';
import { ThemeProvider, useTheme } from './ThemeProvider';
import { readProfileTheme, saveToProfile, type ThemeChoice } from './themeChoice';

// Just the two profile calls are replaced, so stored choices are still parsed by the real code. By
// default the profile has no theme.
jest.mock('./themeChoice', () => ({
  ...jest.requireActual('./themeChoice'),
  readProfileTheme: jest.fn(async () => null),
  saveToProfile: jest.fn(async () => {}),
}));

const start = async () => {
  const hook = renderHook(useTheme, { wrapper: ThemeProvider });
  // An empty async `act` lets the promises started on mount settle before the first assertion.
  await act(async () => {});
  return hook.result;
};

beforeEach(() => storage.remove('@zuzez_theme'));

// The two invalid choices are well-formed JSON, so the values themselves must be checked.
// "constructor" is a name that plain objects inherit, which a simple lookup by key would find.
test.each([
  ['nothing', null, 'royal_obsidian'],
  ['a theme', '{"gender":"female","index":3}', 'velvet_noir'],
  ['an invalid index', '{"gender":"male","index":8}', 'royal_obsidian'],
  ['an unknown key', '{"gender":"constructor","index":0}', 'royal_obsidian'],
  ['invalid JSON', '{gender', 'royal_obsidian'],
])('initial theme with %s stored', async (_, savedValue, id) => {
  if (savedValue) await storage.set('@zuzez_theme', savedValue);
  const theme = await start();
  expect(theme.current).toMatchObject({ ready: true, currentTheme: { id } });
});

test('the profile’s theme replaces the one saved on the device', async () => {
  await storage.set('@zuzez_theme', '{"gender":"female","index":3}');
  // Applies to one call, after which the default of null is back.
  jest.mocked(readProfileTheme).mockResolvedValueOnce({ gender: 'non_binary', index: 5 });
  const theme = await start();
  expect(theme.current.currentTheme.id).toBe('kalahari');
  expect(await storage.get('@zuzez_theme')).toBe('{"gender":"non_binary","index":5}');
});

test('a theme picked while the profile loads is kept', async () => {
  let arrive = (_: ThemeChoice) => {};
  // The profile's answer stays pending until `arrive` is called, which leaves time for a pick in
  // between.
  jest.mocked(readProfileTheme).mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  const theme = await start();
  await act(async () => theme.current.changeTheme('female', 4));
  // The late answer must change neither the shown theme nor the stored one.
  await act(async () => arrive({ gender: 'male', index: 1 }));
  expect(theme.current.currentTheme.id).toBe('peony_mist');
  expect(await storage.get('@zuzez_theme')).toBe('{"gender":"female","index":4}');
  expect(saveToProfile).toHaveBeenLastCalledWith({ gender: 'female', index: 4 });
});

test('a theme overlay lasts until the next theme change, even an invalid one', async () => {
  const theme = await start();
  await act(async () => theme.current.applyNeuralTheme({ glowIntensity: 0.5 }));
  expect(theme.current.currentTheme).toMatchObject({ id: 'royal_obsidian', glowIntensity: 0.5 });
  // There is no theme at this index, so the call just drops the overlay: the gender stays "male".
  await act(async () => theme.current.changeTheme('female', 9));
  expect(theme.current.currentTheme).not.toHaveProperty('glowIntensity');
  expect(theme.current.gender).toBe('male');
});

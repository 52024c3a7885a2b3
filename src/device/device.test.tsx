/*
 * Tests the device helpers together: app lock, calendar entries, shake detection, sounds, media
 * types and the displayed currency. Native modules are mocked, while storage and the code under
 * test run for real. A frozen clock makes dates and delays exact, and every test starts with empty
 * storage, so each one writes the settings it depends on.
 */
import { act, renderHook } from '@testing-library/react-native';
import * as Authentication from 'expo-local-authentication';
import { storage } from '../core/store/storage';
import { mimeTypeOf, storageExtension } from '../core/text/mediaTypes';
import { Biometric, BiometricAuth } from './biometrics';
import { CurrencyProvider } from './CurrencyProvider';
import { calendarFile } from './calendar.web';
import { calendarEntry } from './calendarEntry';
import { messengerAppUrl } from './messenger';
import {
  hasDeniedLocation,
  isLocationSwitchedOff,
  isPositionAllowed,
  lookUpAddress,
  readPosition,
} from './place/position';
import { playClip } from './playClip';
import { ShakeDetector } from './shakeDetector';
import { SOUNDS, SoundFX } from './soundFx';
import { encodeWav, renderSamples, synth } from './synth';
import { useCurrency } from './useCurrency';

jest.mock('expo-local-authentication', () => ({
  AuthenticationType: { FINGERPRINT: 1, FACIAL_RECOGNITION: 2 },
  SecurityLevel: { NONE: 0, SECRET: 1 },
  // Level 1 is above NONE, which stands for a phone that has at least a passcode.
  getEnrolledLevelAsync: async () => 1,
  hasHardwareAsync: jest.fn(async () => true),
  isEnrolledAsync: jest.fn(async () => true),
  supportedAuthenticationTypesAsync: jest.fn(async () => [1, 2]),
  authenticateAsync: jest.fn(),
}));
jest.mock('./place/position');
jest.mock('./playClip', () => ({ playClip: jest.fn(async () => {}) }));
let move: (reading: object) => void;
jest.mock('./accelerometer', () => ({
  watchAccelerometer: (listener: typeof move) => {
    // Keeps the detector's listener, so that the shake test can feed it readings by hand.
    move = listener;
    return () => {};
  },
}));

const prompt = Authentication.authenticateAsync as jest.Mock;

beforeEach(async () => {
  // Clears recorded calls but keeps implementations: a value set with mockResolvedValue lasts into
  // later tests.
  jest.clearAllMocks();
  jest.useFakeTimers({ now: new Date('2026-03-07T12:00').getTime() });
  for (const key of await storage.keys()) await storage.remove(key);
});
afterEach(() => jest.useRealTimers());

test('converts a web chat link to the messenger app’s URL scheme', () => {
  expect(messengerAppUrl('https://chat.example/27821?text=a%3F')).toBe(
    'whatsapp://send?phone=27821&text=a%3F',
  );
});

test('the app lock opens after authentication, or without biometrics on the device', async () => {
  expect(await Biometric.label()).toBe('Face ID');
  // The lock is off while nothing is stored, so guard passes without even looking at the hardware.
  expect(await Biometric.guard()).toBe(true);
  expect(Authentication.hasHardwareAsync).not.toHaveBeenCalled();
  await Biometric.setLockEnabled(true);
  // A refused prompt and a prompt that throws must both keep the app locked.
  prompt.mockResolvedValueOnce({ success: false }).mockRejectedValueOnce(new Error('broken'));
  expect([await Biometric.guard(), await Biometric.guard()]).toEqual([false, false]);
  prompt.mockResolvedValueOnce({ success: true }).mockRejectedValueOnce(new Error('broken'));
  expect([await Biometric.guard('Open'), await BiometricAuth.gate()]).toEqual([true, false]);
  // With nothing enrolled there is nothing to ask for, so both checks pass although biometrics
  // count as unavailable.
  (Authentication.isEnrolledAsync as jest.Mock).mockResolvedValue(false);
  expect([await Biometric.guard(), await BiometricAuth.gate(), await Biometric.isAvailable()]).toEqual([
    true,
    true,
    false,
  ]);
  // Two prompts for each of the first two pairs; the calls without enrolment add none.
  expect(prompt).toHaveBeenCalledTimes(4);
});

test('iOS: the lock asks for the passcode when Face ID is disabled', async () => {
  await Biometric.setLockEnabled(true);
  // Without hardware the enrolled level decides. The refusals below show that the prompt was
  // really reached, since skipping it would return true.
  (Authentication.hasHardwareAsync as jest.Mock).mockResolvedValue(false);
  prompt.mockResolvedValue({ success: false });
  expect([await Biometric.guard(), await BiometricAuth.gate(), await Biometric.isAvailable()]).toEqual([
    false,
    false,
    true,
  ]);
});

test('calendar entries have defaults for missing event details', () => {
  // Without times, the entry runs from 20:00 until 04:00 the next day.
  const bare = calendarEntry({ id: 'e1', event_date: '2026-03-08' });
  expect(bare).toMatchObject({ title: 'Yolv', location: '', notes: `View on Dav Orozo: ${bare.url}` });
  expect([bare.startDate, bare.endDate]).toEqual([
    new Date('2026-03-08T20:00'),
    new Date('2026-03-09T04:00'),
  ]);
  // An end time earlier than the start belongs to the following day.
  const night = { id: 'e1', event_date: '2026-03-08', event_time: '21:00', end_time: '04:30' };
  expect(calendarEntry(night).endDate).toEqual(new Date('2026-03-09T04:30'));
  expect(bare.url).toMatch(/\/event\/e1$/);
  // Equal to the millisecond only because the clock is frozen.
  expect(calendarEntry({ id: 'e1' }).startDate).toEqual(new Date());
  // Each é takes two bytes, so the title is far beyond 75 bytes and has to be folded.
  const title = `Jazz, live; all\nnight ${'é'.repeat(60)}`;
  const file = calendarFile({ id: 'e1', title });
  expect(file.split('\r\n').every((line) => Buffer.byteLength(line) <= 75)).toBe(true);
  // Joins the folded lines again before looking for the escaped title.
  expect(file.replace(/\r\n /g, '')).toContain(
    `\r\nSUMMARY:Jazz\\, live\\; all\\nnight ${'é'.repeat(60)}\r\n`,
  );
});

test('reports a shake once, and none while the phone lies still', () => {
  const shaken = jest.fn();
  ShakeDetector.start(shaken);
  // Waits, delivers one reading and returns the number of shakes reported so far.
  const at = (ms: number, x: number) => {
    jest.advanceTimersByTime(ms);
    move({ x, y: 0, z: 1 });
    return shaken.mock.calls.length;
  };
  // The jump to 3 counts. The swings 1000 ms and then 2000 ms later don't, but the one that
  // follows 100 ms after those does.
  expect([at(100, 0), at(100, 0), at(100, 3), at(1000, -3), at(2000, 3), at(100, -3)]).toEqual([
    0, 0, 1, 1, 1, 2,
  ]);
});

// At 22,050 samples per second, 4410 samples last 0.2 seconds.
test.each([
  ['error', 4410],
  ['reaction', 1985],
  ['touchDown', 13010],
] as const)('the sound "%s" has %d samples', (name, samples) => {
  const rendered = renderSamples(SOUNDS[name]);
  expect(rendered.length).toBe(samples);
  // A 44-byte header, then two bytes per sample.
  expect(encodeWav(rendered).length).toBe(44 + samples * 2);
  const peak = Math.max(...rendered.map(Math.abs));
  expect(peak).toBeGreaterThan(0.3);
  // The ceiling is about 0.946, with a small allowance for rounding.
  expect(peak).toBeLessThanOrEqual(Math.tanh(0.99) / Math.tanh(1.1) + 1e-6);
});

test('encodes WAV header, clipping and silence', () => {
  const wav = new DataView(encodeWav([1, -1, 0.5, -0.5, 7]).buffer);
  // Positive samples scale by 32,767 and negative ones by 32,768, with fractions cut off: 0.5
  // gives 16383. The 7 is clipped to the maximum.
  expect([0, 1, 2, 3, 4].map((index) => wav.getInt16(44 + index * 2, true))).toEqual([
    32767, -32768, 16383, -16384, 32767,
  ]);
  // Five samples make 10 data bytes, and the size field at offset 4 adds the 36 header bytes that
  // follow it.
  expect([wav.getUint32(4, true), wav.getUint32(24, true), wav.getUint32(40, true)]).toEqual([46, 22050, 10]);
  // No sound still gives 20 ms of silence, not an empty clip.
  expect(renderSamples()).toEqual(new Float32Array(441));
  expect(synth({})).toMatch(/^data:audio\/wav;base64,UklGR/);
});

test('plays a repeated sound once, and none when switched off', async () => {
  const playedClips = () => (playClip as jest.Mock).mock.calls.map(([name]) => name);
  SoundFX.play('error');
  SoundFX.play('error');
  SoundFX.play('reaction');
  // Ordinary objects inherit this name, so a plain lookup would find something that isn't a sound.
  SoundFX.play('toString' as never);
  expect(playedClips()).toEqual(['error', 'reaction']);
  await storage.set('zuzez_sound_enabled_v1', '0');
  await SoundFX.init();
  // Moves on from the first plays, so that the silence isn't just the suppression of a repeat.
  jest.advanceTimersByTime(1000);
  SoundFX.play('error');
  expect([SoundFX.isEnabled(), playedClips().length]).toEqual([false, 2]);
  await SoundFX.setEnabled(true);
  // Switching sound on plays a clip as confirmation and stores the choice.
  expect([playedClips().at(-1), await storage.get('zuzez_sound_enabled_v1')]).toEqual(['follow', '1']);
});

// The query is ignored, and unknown or missing extensions count as JPEG.
test.each([
  ['u/a.PNG', 'image/png'],
  ['u/a.webm', 'image/jpeg'],
  ['u/a', 'image/jpeg'],
  ['u/a.mov?x=.png', 'video/quicktime'],
])('typeOfPath(%j) is %s', (path, type) => expect(mimeTypeOf(path)).toBe(type));

// A usable type wins over the name, without its codec parameters. Otherwise the name's extension
// is used in lower case, and jpg if there is none.
test.each([
  ['image/jpg', 'x.png', 'jpg'],
  ['video/webm;codecs=vp9', '', 'webm'],
  ['application/octet-stream', 'IMG_1.HEIC', 'heic'],
  [undefined, 'a.b/../c', 'jpg'],
  [null, 'blob:http://x/1-2', 'jpg'],
])('storage extension of type %j and name %j is %s', (type, name, extension) =>
  expect(storageExtension(type, name)).toBe(extension),
);

describe('displayed currency', () => {
  // Stores rates per rand with a chosen age, so 100 rand are 5 dollars or 4 pounds.
  const rates = (ageHours: number) =>
    storage.setJson('zuzez_fx_rates_v1', {
      base: 'ZAR',
      rates: { USD: 0.05, GBP: 0.04 },
      ts: Date.now() - ageHours * 3_600_000,
    });
  const open = async () => {
    const screen = renderHook(useCurrency, { wrapper: CurrencyProvider });
    // Lets the provider finish its asynchronous loading before anything is checked.
    await act(async () => void (await jest.advanceTimersByTimeAsync(10)));
    return screen;
  };

  test('is rand until the selected currency’s rate is known', async () => {
    jest.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('offline'));
    await storage.set('zuzez_currency_manual', '1');
    const { result } = await open();
    await act(async () => result.current.setCurrency('USD'));
    // The selection is kept, but the amount stays in rand instead of showing an unconverted number
    // as dollars.
    expect([result.current.currency.code, result.current.format(150)]).toEqual(['USD', 'R 150']);
  });

  test('follows the country until the user selects another', async () => {
    jest.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('offline'));
    // Older than a day, yet still used because fetching new rates fails.
    await rates(25);
    // Stored without the manual flag, so the detected country may replace it.
    await storage.set('zuzez_currency', 'GBP');
    for (const check of [hasDeniedLocation, isLocationSwitchedOff])
      (check as jest.Mock).mockResolvedValue(false);
    (isPositionAllowed as jest.Mock).mockResolvedValue(true);
    (readPosition as jest.Mock).mockResolvedValue({ lat: 40, lon: -74 });
    (lookUpAddress as jest.Mock).mockResolvedValue({ isoCountryCode: 'US' });
    const clock = jest.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions');
    // Applies to one call only; later calls get the real time zone.
    clock.mockReturnValueOnce({ timeZone: 'America/New_York' } as Intl.ResolvedDateTimeFormatOptions);
    const { result, unmount } = await open();
    expect([result.current.currency.code, result.current.format(100)]).toEqual(['USD', '$5']);
    expect(await storage.get('zuzez_currency')).toBe('USD');
    act(() => result.current.setCurrency('GBP'));
    expect(result.current.format(100)).toBe('£4');
    // A code without a rate shows rand, and the next start returns to ZAR while the manual flag
    // stays set.
    act(() => result.current.setCurrency('ABC'));
    expect(result.current.format(100)).toBe('R 100');
    unmount();

    const secondScreen = await open();
    expect([secondScreen.result.current.currency.code, await storage.get('zuzez_currency_manual')]).toEqual([
      'ZAR',
      '1',
    ]);
  });

  test('is rand in the South African time zone, without an address lookup', async () => {
    await storage.set('zuzez_currency', 'GBP');
    for (const check of [hasDeniedLocation, isLocationSwitchedOff])
      (check as jest.Mock).mockResolvedValue(false);
    (isPositionAllowed as jest.Mock).mockResolvedValue(true);
    (readPosition as jest.Mock).mockResolvedValue({ lat: -26.2, lon: 28 });
    const { result } = await open();
    expect([result.current.currency.code, await storage.get('zuzez_currency')]).toEqual(['ZAR', 'ZAR']);
    expect(lookUpAddress).not.toHaveBeenCalled();
  });
});

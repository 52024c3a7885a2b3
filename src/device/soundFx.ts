/*
 * Describes each sound as a few synthesised tones and plays it by name. `play` builds a clip with
 * `synth` the first time, keeps it for later and hands it to `playClip`. The on/off setting lives
 * in memory and is mirrored in storage; until `init` has read it, sounds are on.
 */
import { storage } from '../core/store/storage';
import { playClip } from './playClip';
import { HZ, type SoundSpec, synth, type Voice } from './synth';

const voice = (
  type: Voice['type'],
  pitch: number | [from: number, to: number],
  start: number,
  dur: number,
  gain: number,
  decay: number,
): Voice => {
  // A single number leaves `f1` undefined, and `synth` then holds the tone at `f0`.
  const [f0, f1] = Array.isArray(pitch) ? pitch : [pitch];
  return { type, f0, f1, start, dur, gain, decay };
};

const sound = (...voices: Voice[]): SoundSpec => ({ sampleRate: 22050, voices });

/**
 * Voices overlap by their start times, in seconds. In `touchDown` the second C6 is 1.006 times the
 * first, 1052.8 against 1046.5 Hz, so the pair beats about six times a second.
 */
export const SOUNDS = {
  messageReceived: sound(
    voice('sine', HZ.E5, 0, 0.12, 0.5, 0.09),
    voice('sine', HZ.G5, 0.1, 0.16, 0.55, 0.1),
    voice('triangle', HZ.B5, 0.1, 0.1, 0.16, 0.06),
  ),
  messageSent: sound(voice('sine', [HZ.A5, HZ.E5], 0, 0.085, 0.34, 0.05)),
  notification: sound(
    voice('sine', HZ.C6, 0, 0.18, 0.42, 0.12),
    voice('sine', HZ.E6, 0.02, 0.18, 0.28, 0.12),
    voice('triangle', HZ.G6, 0.05, 0.09, 0.14, 0.05),
  ),
  touchDown: sound(
    voice('sine', HZ.C5, 0, 0.1, 0.5, 0.07),
    voice('sine', HZ.E5, 0.09, 0.1, 0.5, 0.07),
    voice('sine', HZ.G5, 0.18, 0.1, 0.5, 0.07),
    voice('sine', HZ.C6, 0.27, 0.3, 0.6, 0.2),
    voice('sine', HZ.C6 * 1.006, 0.27, 0.3, 0.26, 0.2),
    voice('triangle', HZ.E6, 0.3, 0.12, 0.2, 0.08),
    voice('triangle', HZ.G6, 0.37, 0.1, 0.16, 0.07),
  ),
  reaction: sound(voice('sine', [HZ.G6, HZ.E6], 0, 0.07, 0.4, 0.04)),
  follow: sound(voice('sine', HZ.G5, 0, 0.2, 0.45, 0.13), voice('sine', HZ.C6, 0.06, 0.22, 0.4, 0.14)),
  error: sound(
    voice('sine', [HZ.Bb3, HZ.G3], 0, 0.18, 0.4, 0.11),
    voice('triangle', HZ.G3, 0, 0.14, 0.14, 0.09),
  ),
  levelUp: sound(
    voice('sine', HZ.C5, 0, 0.1, 0.45, 0.07),
    voice('sine', HZ.E5, 0.08, 0.1, 0.45, 0.07),
    voice('sine', HZ.G5, 0.16, 0.1, 0.45, 0.07),
    voice('sine', HZ.C6, 0.24, 0.1, 0.45, 0.07),
    voice('sine', HZ.E6, 0.32, 0.24, 0.4, 0.16),
    voice('sine', HZ.G6, 0.34, 0.22, 0.28, 0.15),
  ),
};

export type SoundName = keyof typeof SOUNDS;

const SOUND_ENABLED_KEY = 'zuzez_sound_enabled_v1';
const MIN_REPEAT_MS = 120;
const VOLUME = 0.32;

let enabled = true;
let isLoaded = false;
const clipCache = new Map<string, string>();
const startedAt = new Map<string, number>();

/** The app's short sounds, synthesised on first use. */
export const SoundFX = {
  /** Loads the user's setting, once. */
  async init() {
    // The flag is set before the wait, so a second call doesn't read again.
    if (isLoaded) return;
    isLoaded = true;
    // Only a stored '0' turns sound off; a missing value leaves it on.
    if ((await storage.get(SOUND_ENABLED_KEY)) === '0') enabled = false;
  },

  isEnabled: () => enabled,

  async setEnabled(on: boolean) {
    enabled = on;
    // An `init` that comes later must not read an older setting over this choice.
    isLoaded = true;
    // Comes after `enabled` is set, or `play` would stay silent, and before the slower write to
    // storage.
    if (on) SoundFX.play('follow');
    await storage.set(SOUND_ENABLED_KEY, on ? '1' : '0');
  },

  play(name: SoundName) {
    if (!enabled || !Object.hasOwn(SOUNDS, name)) return;
    const now = Date.now();
    // Counted per name: after a start at 1000 ms, the same sound is skipped at 1100 and plays
    // again at 1120.
    if (now - (startedAt.get(name) ?? 0) < MIN_REPEAT_MS) return;
    startedAt.set(name, now);
    try {
      const clip = clipCache.get(name) ?? synth(SOUNDS[name]);
      clipCache.set(name, clip);
      // The `catch` here takes a failed playback, the outer one a failed synthesis: a missing
      // sound never disturbs the caller.
      playClip(name, clip, VOLUME).catch(() => {});
    } catch {}
  },
};

/*
 * Describes as data which photos become clips, what moves in each and what music plays. Every
 * entry pairs a list of frame effects with a tune, and several tunes are built from three shared
 * ones by spreading them and replacing some fields. A change to a shared tune therefore reaches
 * every clip that uses it, except for the fields it replaces.
 */
import {
  dancingCrowd,
  type FrameEffect,
  flyingBall,
  glow,
  lightBeams,
  particles,
  ripple,
  spinningDisc,
  staticPicture,
  whole,
} from './scene';
import type { Tune } from './tune';

/**
 * One photo with its animation and music. `scripts/clips.ts` also uses the name for the files it
 * writes and puts it between quotes in a page script, so it should hold only letters, digits,
 * underscores and hyphens.
 */
export interface Clip {
  /** File name of the photo that is animated. */
  name: string;
  /**
   * Ready-made effects such as `whole` stand beside the results of calls such as `glow(...)`; both
   * have the same type. Each list below begins with `whole` or `staticPicture`, and the additions
   * follow.
   */
  effects: FrameEffect[];
  tune: Tune;
}

const CONFETTI = { colors: ['#f43f5e', '#fbbf24', '#22d3ee', '#a78bfa'], count: 46, size: 12, crossings: 1 };
/**
 * Positions are sixteenths within one bar of 16, so every fourth one is a beat. Keys of basses and
 * chords run on through all three bars instead, up to 47.
 */
const ON_BEATS = [0, 4, 8, 12];
/**
 * Halfway between the beats: 2 lies between the beats at 0 and 4.
 */
const OFF_BEATS = [2, 6, 10, 14];
/** Three bars of the log drum, as MIDI notes by sixteenth. */
const LOG_DRUM = {
  0: 33,
  3: 33,
  6: 36,
  10: 31,
  13: 33,
  16: 33,
  19: 38,
  22: 36,
  27: 31,
  32: 33,
  35: 33,
  38: 40,
  42: 38,
  45: 36,
};
/**
 * Twelve beats are three bars, the length of `LOG_DRUM`, and last about 6.4 seconds at this speed.
 * The chords change where a bar starts: at 0, 16 and 32. Two clips use this tune unchanged.
 */
const AMAPIANO: Tune = {
  beatsPerMinute: 112,
  beats: 12,
  kick: ON_BEATS,
  hat: [2, 3, 6, 10, 11, 14],
  bass: LOG_DRUM,
  chords: { 0: [57, 60, 64, 67], 16: [53, 57, 60, 64], 32: [55, 59, 62, 65] },
};
/**
 * Used as it is by `house-dj-a`. `dance-battle-a` slows it to 108 and brings its own kick and hat,
 * but keeps the clap, bass and chords.
 */
const HOUSE: Tune = {
  beatsPerMinute: 124,
  beats: 12,
  kick: ON_BEATS,
  hat: OFF_BEATS,
  clap: [4, 12],
  bass: { 2: 38, 6: 38, 11: 41, 18: 38, 22: 38, 27: 45, 34: 38, 38: 36, 43: 33 },
  chords: { 0: [62, 65, 69], 16: [60, 64, 67], 32: [58, 62, 65] },
};
/**
 * Has chords but no drums or bass, so clips add what they need. At 100 beats a minute, its twelve
 * beats last 7.2 seconds.
 */
const SLOW: Tune = {
  beatsPerMinute: 100,
  beats: 12,
  chords: { 0: [57, 60, 64, 69], 16: [55, 59, 62, 67], 32: [53, 57, 60, 65] },
};

/**
 * Spreading a tune is shallow: a field given after it replaces the whole field. `open-mic-stage-a`
 * names chords at 0 and 24, so those of `SLOW` at 16 and 32 are gone, not merged. Overrides must
 * come after the spread, or the shared values would win. Names have to stay unique, because the
 * written files are named after them.
 */
export const CLIPS: Clip[] = [
  {
    name: 'rooftop-sundowner-b',
    effects: [
      whole,
      glow('#ffd9a0', [60, 170, 70], [210, 178, 70], [360, 160, 70], [500, 125, 70]),
      dancingCrowd(0.66),
    ],
    tune: AMAPIANO,
  },
  {
    name: 'house-dj-a',
    effects: [
      whole,
      glow('#8b5cf6', [540, 420, 420]),
      lightBeams('#22d3ee', '#f43f5e'),
      dancingCrowd(0.8, 12),
    ],
    tune: HOUSE,
  },
  {
    name: 'football-floodlights-a',
    effects: [
      whole,
      dancingCrowd(0.2, 8, 0.5),
      glow('#ffffff', [110, 150, 60], [300, 110, 60], [480, 100, 60]),
      flyingBall,
    ],
    tune: {
      beatsPerMinute: 110,
      beats: 12,
      clap: [0, 4, 6, 8, 12],
      ambience: { volume: 0.5, pitch: 900, swing: 0.5 },
    },
  },
  {
    name: 'braai-coals-b',
    effects: [
      staticPicture,
      glow('#ff7a1a', [120, 330, 150], [240, 760, 170], [90, 560, 130]),
      particles({
        colors: ['#ffb347', '#ff6a00', '#ffe0a3'],
        count: 34,
        size: 7,
        crossings: -1,
        round: true,
      }),
    ],
    tune: {
      beatsPerMinute: 104,
      beats: 12,
      hat: [1, 2, 7, 9, 12, 13],
      ambience: { volume: 0.16, pitch: 5200, swing: 0.3 },
    },
  },
  {
    name: 'dance-battle-a',
    effects: [whole, dancingCrowd(0.42, 22, 0.86), particles(CONFETTI)],
    tune: { ...HOUSE, beatsPerMinute: 108, kick: [0, 3, 8, 10], hat: [0, 2, 4, 6, 8, 10, 12, 14] },
  },
  {
    name: 'surf-contest-b',
    effects: [
      whole,
      ripple(0.1, 1, 9),
      particles({ colors: ['#ffffff', '#d9fbff'], count: 44, size: 12, crossings: 1, round: true }),
    ],
    tune: { beatsPerMinute: 100, beats: 12, ambience: { volume: 0.55, pitch: 1300, swing: 0.7 } },
  },
  {
    name: 'food-market-lights-a',
    effects: [
      whole,
      glow('#ffd28a', [40, 130, 60], [170, 170, 60], [330, 165, 60], [470, 120, 60]),
      particles({ colors: ['rgba(255,255,255,0.35)'], count: 16, size: 34, crossings: -1, round: true }),
      dancingCrowd(0.7, 8),
    ],
    tune: { ...SLOW, hat: [0, 4, 6, 8, 12, 14], ambience: { volume: 0.12, pitch: 700, swing: 0.2 } },
  },
  {
    name: 'beach-sunrise-dance-b',
    effects: [whole, ripple(0.6, 0.85, 9), glow('#ffcf8a', [30, 470, 260]), dancingCrowd(0.62, 14)],
    tune: { ...SLOW, kick: ON_BEATS, ambience: { volume: 0.2, pitch: 900, swing: 0.6 } },
  },
  {
    name: 'wine-and-vinyl-b',
    effects: [whole, spinningDisc(360, 578, 200, 2), glow('#ffcf9a', [120, 110, 120], [380, 210, 120])],
    tune: {
      ...SLOW,
      beatsPerMinute: 104,
      hat: [0, 5, 11],
      bass: { 0: 45, 8: 48, 16: 43, 24: 47, 32: 41, 40: 43 },
    },
  },
  {
    name: 'choir-in-robes-a',
    effects: [whole, dancingCrowd(0.16, 9, 0.84)],
    tune: {
      beatsPerMinute: 96,
      beats: 12,
      clap: [4, 12],
      chords: { 0: [48, 60, 64, 67, 72], 16: [53, 60, 65, 69, 72], 32: [55, 59, 62, 67, 74] },
    },
  },
  {
    name: 'house-dj-b',
    effects: [
      whole,
      glow('#22d3ee', [20, 450, 420]),
      lightBeams('#a78bfa', '#f43f5e', '#22d3ee'),
      dancingCrowd(0.74, 16),
    ],
    tune: AMAPIANO,
  },
  {
    name: 'open-mic-stage-a',
    effects: [
      whole,
      glow('#ffe6c0', [420, 160, 300]),
      particles({ colors: ['#ffe9cf'], count: 30, size: 5, crossings: -1, round: true }),
      dancingCrowd(0.84, 8),
    ],
    tune: {
      ...SLOW,
      beatsPerMinute: 96,
      chords: { 0: [45, 57, 60], 24: [43, 55, 59] },
      ambience: { volume: 0.08, pitch: 600, swing: 0.3 },
    },
  },
];

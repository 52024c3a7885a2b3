/** One tone of a sound. Times in seconds, frequencies in Hz. */
export interface Voice {
  type?: 'sine' | 'triangle';
  f0: number;
  /** End frequency of a glide. */
  f1?: number;
  start?: number;
  dur?: number;
  attack?: number;
  decay?: number;
  gain?: number;
}

export interface SoundSpec {
  sampleRate?: number;
  voices?: Voice[];
}

export const HZ = {
  G3: 196,
  Bb3: 233.08,
  C4: 261.63,
  C5: 523.25,
  D5: 587.33,
  E5: 659.25,
  F5: 698.46,
  G5: 783.99,
  A5: 880,
  B5: 987.77,
  C6: 1046.5,
  D6: 1174.66,
  E6: 1318.51,
  G6: 1567.98,
};

const DEFAULT_SAMPLE_RATE = 22050;
const TAIL_SECONDS = 0.02;
const RELEASE_SECONDS = 0.008;

/**
 * Adds one tone onto what the buffer already holds, so voices mix by summing. Samples past the
 * buffer's end are dropped.
 */
function addVoice(samples: Float32Array, rate: number, voice: Voice) {
  const { type, f0, f1 = f0, start = 0, dur = 0, attack = 0.005, gain = 0.4 } = voice;
  // `||` also replaces 0, which would divide by zero in the envelope.
  const decay = voice.decay || 0.1;
  const first = Math.floor(start * rate);
  const count = Math.floor(dur * rate);
  let phase = 0;
  for (let i = 0; i < count && first + i < samples.length; i++) {
    const progress = count > 1 ? i / count : 0;
    // Adding up the phase step by step keeps the wave unbroken while the pitch glides. From 880 to
    // 659.25 Hz, the step halfway is that of about 770 Hz.
    phase += (2 * Math.PI * (f0 + (f1 - f0) * progress)) / rate;
    const sine = Math.sin(phase);
    // The arcsine of a sine runs in straight lines between -π/2 and π/2; the factor brings that to
    // -1 to 1.
    const wave = type === 'triangle' ? (2 / Math.PI) * Math.asin(sine) : sine;
    const t = i / rate;
    // Rises in a straight line during the attack, then fades: `decay` seconds later about 37% is
    // left.
    const rise = t < attack ? t / attack : Math.exp(-(t - attack) / decay);
    // Brings the last 8 ms down to zero, as a wave cut off midway would click.
    const release = Math.min(1, Math.max(0, (dur - t) / RELEASE_SECONDS));
    samples[first + i] += wave * rise * release * gain;
  }
}

/** Mixes the voices, limits the peak to 0.9 and applies soft clipping. */
export function renderSamples({
  sampleRate: rate = DEFAULT_SAMPLE_RATE,
  voices,
}: SoundSpec = {}): Float32Array {
  const tones = Array.isArray(voices) ? voices : [];
  // The latest end of a voice counts, not the sum: ends at 0.12, 0.26 and 0.2 s give 0.28 s with
  // the tail. Without voices, only the silent tail remains.
  const length = Math.max(0, ...tones.map(({ start = 0, dur = 0 }) => start + dur)) + TAIL_SECONDS;
  const samples = new Float32Array(Math.max(1, Math.ceil(length * rate)));
  for (const tone of tones) addVoice(samples, rate, tone);
  const peak = samples.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0);
  if (peak === 0) return samples;
  // A peak of 1.5 is scaled by 0.66 to 0.99, which the curve below turns into about 0.95. Quiet
  // sounds aren't raised to 0.9 first, but the curve lifts them a little: 0.5 becomes about 0.63.
  const scale = 1.1 * Math.min(1, 0.9 / peak);
  return samples.map((sample) => Math.tanh(sample * scale) / Math.tanh(1.1));
}

/** Encodes samples as a mono 16-bit WAV file. */
export function encodeWav(samples: ArrayLike<number>, rate = DEFAULT_SAMPLE_RATE): Uint8Array {
  const size = samples.length * 2;
  const view = new DataView(new ArrayBuffer(44 + size));
  const writeText = (offset: number, text: string) =>
    [...text].forEach((letter, index) => {
      view.setUint8(offset + index, letter.charCodeAt(0));
    });
  writeText(0, 'RIFF');
  // Counts what follows these first 8 bytes: the other 36 of the header and the samples. WAV
  // numbers are little-endian, hence `true`.
  view.setUint32(4, 36 + size, true);
  writeText(8, 'WAVE');
  writeText(12, 'fmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, rate, true);
  // Bytes per second: 22050 samples of 2 bytes make 44100.
  view.setUint32(28, rate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  writeText(36, 'data');
  view.setUint32(40, size, true);
  for (let i = 0; i < samples.length; i++) {
    const sample = Math.max(-1, Math.min(1, samples[i]));
    // The two factors map -1 to -32768 and 1 to 32767, the ends of 16 bits; a larger value would
    // wrap round to the other sign.
    view.setInt16(44 + i * 2, Math.trunc(sample * (sample < 0 ? 32768 : 32767)), true);
  }
  return new Uint8Array(view.buffer);
}

/**
 * `btoa` takes text with one character per byte.
 */
const base64 = (bytes: Uint8Array) => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));

/** Returns the sound as a data URL. */
export const synth = (spec: SoundSpec) =>
  `data:audio/wav;base64,${base64(encodeWav(renderSamples(spec), spec.sampleRate))}`;

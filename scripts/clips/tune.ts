/** A short loop of music or ambient sound. */
export interface Tune {
  beatsPerMinute: number;
  beats: number;
  /** Sixteenths of the bar with a bass drum. */
  kick?: number[];
  /** Sixteenths of the bar with a hi-hat. */
  hat?: number[];
  /** Sixteenths of the bar with a clap. */
  clap?: number[];
  /** Bass notes (MIDI), by the sixteenth on which they start. */
  bass?: Record<number, number>;
  /** Piano chords (MIDI notes), by the sixteenth on which they start. */
  chords?: Record<number, number[]>;
  /** Ambient noise: waves, coals, people. */
  ambience?: { volume: number; pitch: number; swing: number };
}

const SAMPLE_RATE = 48_000;
const noteFrequency = (note: number) => 440 * 2 ** ((note - 69) / 12);
export const durationOf = ({ beats, beatsPerMinute }: Tune) => (60 * beats) / beatsPerMinute;

/** Returns reproducible noise. */
function createNoise(context: BaseAudioContext, seconds: number) {
  const buffer = context.createBuffer(1, Math.ceil(seconds * SAMPLE_RATE), SAMPLE_RATE);
  const samples = buffer.getChannelData(0);
  for (let at = 0, seed = 7; at < samples.length; at++) {
    seed = (seed * 16_807) % 2_147_483_647;
    samples[at] = seed / 1_073_741_823 - 1;
  }
  const source = context.createBufferSource();
  source.buffer = buffer;
  return source;
}

export async function play(tune: Tune): Promise<AudioBuffer> {
  const seconds = durationOf(tune);
  const context = new OfflineAudioContext(1, Math.round(seconds * SAMPLE_RATE), SAMPLE_RATE);
  const sixteenth = 15 / tune.beatsPerMinute;
  const steps = tune.beats * 4;

  const createFadingGain = (at: number, volume: number, length: number, isSustained = false) => {
    const node = context.createGain();
    node.gain.setValueAtTime(volume, at);
    if (isSustained) node.gain.linearRampToValueAtTime(0, at + length);
    else node.gain.exponentialRampToValueAtTime(0.001, at + length);
    node.connect(context.destination);
    return node;
  };
  const tone = (
    at: number,
    note: number,
    { kind = 'sine' as OscillatorType, loud: volume = 0.2, length = 0.4, isHeld: isSustained = false },
  ) => {
    const oscillator = context.createOscillator();
    oscillator.type = kind;
    oscillator.frequency.value = noteFrequency(note);
    oscillator.connect(createFadingGain(at, volume, length, isSustained));
    oscillator.start(at);
    oscillator.stop(at + length);
    return oscillator;
  };
  const hiss = (at: number, pitch: number, volume: number, length: number) => {
    const source = createNoise(context, length);
    const filter = context.createBiquadFilter();
    filter.type = 'bandpass';
    filter.frequency.value = pitch;
    source.connect(filter).connect(createFadingGain(at, volume, length));
    source.start(at);
  };

  for (let step = 0; step < steps; step++) {
    const at = step * sixteenth;
    const inBar = step % 16;
    if (tune.kick?.includes(inBar))
      tone(at, 57, { loud: 0.5, length: 0.25 }).frequency.exponentialRampToValueAtTime(45, at + 0.12);
    if (tune.hat?.includes(inBar)) hiss(at, 9000, 0.12, 0.06);
    if (tune.clap?.includes(inBar)) hiss(at, 1800, 0.5, 0.16);
    const low = tune.bass?.[step];
    // The log drum of South African amapiano: a deep note with falling pitch.
    if (low) {
      const oscillator = tone(at, low + 12, { kind: 'triangle', loud: 0.4, length: 0.42 });
      oscillator.frequency.exponentialRampToValueAtTime(noteFrequency(low), at + 0.07);
    }
    for (const note of tune.chords?.[step] ?? [])
      tone(at, note, { kind: 'triangle', loud: 0.08, length: 15 * sixteenth, isHeld: true });
  }
  if (tune.ambience) {
    const { volume, pitch, swing } = tune.ambience;
    const source = createNoise(context, seconds);
    const filter = context.createBiquadFilter();
    const gain = context.createGain();
    filter.type = 'lowpass';
    filter.frequency.value = pitch;
    // The volume rises and falls, and ends at its initial value, so that the loop is seamless.
    for (let at = 0; at <= 32; at++)
      gain.gain.linearRampToValueAtTime(
        volume * (1 - swing * Math.cos((at / 16) * Math.PI * 2)),
        (at / 32) * seconds,
      );
    source.connect(filter).connect(gain).connect(context.destination);
    source.start();
  }
  return context.startRendering();
}

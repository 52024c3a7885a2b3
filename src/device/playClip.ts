const files = new Map<string, string>();

/** Not every phone's player opens data addresses, so a clip is laid down as a file first. */
async function fileOf(name: string, clip: string) {
  const known = files.get(name);
  if (known) return known;
  const { File, Paths } = await import('expo-file-system');
  const file = new File(Paths.cache, `${name}.wav`);
  file.create({ overwrite: true });
  file.write(Uint8Array.from(atob(clip.slice(clip.indexOf(',') + 1)), (letter) => letter.charCodeAt(0)));
  files.set(name, file.uri);
  return file.uri;
}

/** Left to itself, each clip stops the music of another app and the reel of this one, and rings on a silent phone. */
const ready = async () => {
  const audio = await import('expo-audio');
  const mode = { interruptionMode: 'mixWithOthers', playsInSilentMode: false } as const;
  await audio.setAudioModeAsync(mode).catch(() => {});
  return audio;
};
let opened: ReturnType<typeof ready> | undefined;

/** All of them are over by then. */
const OVER_MS = 5000;

export async function playClip(name: string, clip: string, volume: number) {
  opened ??= ready();
  const { createAudioPlayer } = await opened;
  const player = createAudioPlayer({ uri: await fileOf(name, clip) }, { keepAudioSessionActive: true });
  player.volume = volume;
  player.play();
  // A silent phone never says that it has played one.
  setTimeout(() => player.remove(), OVER_MS);
}

import { PLATFORM } from '../core/settings/platform';

const clipFiles = new Map<string, string>();

/** Not every phone's player opens data addresses, so a clip is laid down as a file first. */
async function clipFileOf(name: string, clip: string) {
  const cachedUri = clipFiles.get(name);
  if (cachedUri) return cachedUri;
  const { File, Paths } = await import('expo-file-system');
  const file = new File(Paths.cache, `${name}.wav`);
  file.create({ overwrite: true });
  await file.write(
    Uint8Array.from(atob(clip.slice(clip.indexOf(',') + 1)), (letter) => letter.charCodeAt(0)),
  );
  clipFiles.set(name, file.uri);
  return file.uri;
}

/** The videos that sound now. */
export const audibleVideos = new Set<object>();

/** Left to itself, each clip stops the music of another app and the reel of this one, and rings on a silent phone. */
const AUDIO_MODE = { interruptionMode: 'mixWithOthers', playsInSilentMode: false } as const;
let audioModeSet: Promise<void> | undefined;

async function ready() {
  const audio = await import('expo-audio');
  // An iPhone has one for the whole app: each video sets it to its own, and one that sounds would fall silent by ours.
  const needsMode = PLATFORM === 'ios' ? !audibleVideos.size : !audioModeSet;
  if (needsMode) audioModeSet = audio.setAudioModeAsync(AUDIO_MODE).catch(() => {});
  await audioModeSet;
  return audio;
}

/** All of them are over by then. */
const PLAYER_RELEASE_MS = 5000;

export async function playClip(name: string, clip: string, volume: number) {
  const { createAudioPlayer } = await ready();
  const player = createAudioPlayer({ uri: await clipFileOf(name, clip) }, { keepAudioSessionActive: true });
  player.volume = volume;
  player.play();
  // A silent phone never says that it has played one.
  setTimeout(() => {
    player.remove();
    // Left at that, an Android phone keeps the whole of it, its sound output too, until memory is tidied.
    player.release();
  }, PLAYER_RELEASE_MS);
}

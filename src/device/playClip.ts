import { PLATFORM } from '../core/settings/platform';

const clipFiles = new Map<string, string>();

/** Writes the clip to a file, because some phones can't play data URLs. */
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

/** Videos that currently play with sound. */
export const audibleVideos = new Set<object>();

/**
 * Mixes clips with other sound and respects the silent switch. The default mode would pause other apps' music
 * and the current reel.
 */
const AUDIO_MODE = { interruptionMode: 'mixWithOthers', playsInSilentMode: false } as const;
let audioModeSet: Promise<void> | undefined;

async function ready() {
  const audio = await import('expo-audio');
  // iOS has one audio mode per app, which every video changes. Setting it again would mute a video that plays
  // with sound.
  const needsMode = PLATFORM === 'ios' ? !audibleVideos.size : !audioModeSet;
  if (needsMode) audioModeSet = audio.setAudioModeAsync(AUDIO_MODE).catch(() => {});
  await audioModeSet;
  return audio;
}

/** Time after which a clip's player is released, longer than any clip. */
const PLAYER_RELEASE_MS = 5000;

export async function playClip(name: string, clip: string, volume: number) {
  const { createAudioPlayer } = await ready();
  const player = createAudioPlayer({ uri: await clipFileOf(name, clip) }, { keepAudioSessionActive: true });
  player.volume = volume;
  player.play();
  // Phones on silent never report the end of a clip, so use a timer.
  setTimeout(() => {
    player.remove();
    // Android: `remove()` alone keeps the player and its audio output in memory until garbage collection.
    player.release();
  }, PLAYER_RELEASE_MS);
}

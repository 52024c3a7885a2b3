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

export async function playClip(name: string, clip: string, volume: number) {
  const { createAudioPlayer } = await import('expo-audio');
  const player = createAudioPlayer({ uri: await fileOf(name, clip) });
  player.volume = volume;
  player.addListener('playbackStatusUpdate', ({ didJustFinish }) => {
    if (didJustFinish) player.remove();
  });
  player.play();
}

/** Browsers reject playback before the first user gesture. Callers ignore that. */
export async function playClip(_name: string, clip: string, volume: number) {
  const player = new Audio(clip);
  player.volume = volume;
  await player.play();
}

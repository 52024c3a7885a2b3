/** Plays a clip. Browsers reject this before the first user gesture, which callers ignore. */
export async function playClip(_name: string, clip: string, volume: number) {
  const player = new Audio(clip);
  player.volume = volume;
  await player.play();
}

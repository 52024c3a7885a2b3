/** Browsers refuse sounds before the first touch of the page; that is silence, not a fault. */
export async function playClip(_name: string, clip: string, volume: number) {
  const player = new Audio(clip);
  player.volume = volume;
  await player.play();
}

import { forgetWithPerson } from '../../core/store/personal';
import { type Sending, STOPPED } from '../files/postFile';
import type { FileData } from '../files/readFile';
import { isSmall } from './shape';
import { shrinkVideo } from './shrinkVideo';
import { deleteVideo, readVideo, withoutSecrets } from './videoFile';

const UNKNOWN =
  'Not every phone can play this video, and this device can’t convert it. Save it as MP4 (H.264) and try again.';
const NO_ROOM =
  'There is too little room left on this device to get the video ready. Free some and try again.';

/** A video as others get it: small, playing on every phone, and silent about where it was taken. */
async function prepareVideo(picked: FileData, sending: Sending): Promise<FileData> {
  const film = await readVideo(picked);
  const isReady = film?.playsEverywhere && !film.isMov && isSmall(film, picked.size);
  const made = isReady ? null : await shrinkVideo(picked, film, sending);
  // Kept as ready, the picked one would leave whole at the next try.
  if (!made && !isReady && sending.signal?.aborted) throw new Error(STOPPED);
  const kept = made ?? picked;
  const shown = made ? await readVideo(made) : film;
  if (!shown?.playsEverywhere) throw new Error(UNKNOWN);
  const silent = await withoutSecrets(kept, shown.secrets).catch(() => {
    throw new Error(NO_ROOM);
  });
  if (made) deleteVideo(made);
  return silent;
}

/** What is ready and has not left, by the file it was made of: when the line was lost, the next try begins with sending. */
const ready = new Map<string, FileData>();
forgetWithPerson(() => {
  for (const uri of ready.keys()) dropPrepared(uri);
});

export async function preparedVideo(uri: string, picked: FileData, sending: Sending): Promise<FileData> {
  const known = ready.get(uri);
  if (known) return known;
  const video = await prepareVideo(picked, sending);
  ready.set(uri, video);
  return video;
}

export function dropPrepared(uri: string) {
  const video = ready.get(uri);
  ready.delete(uri);
  if (video) deleteVideo(video);
}

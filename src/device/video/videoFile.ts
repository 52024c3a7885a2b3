import type { File as PhoneFile } from 'expo-file-system';
import { newId } from '../../core/text/ids';
import type { FileData } from '../files/readFile';
import { blankBytesFor, type PrivateRange, parseVideo } from './videoParser';

const loadFileSystem = () => import('expo-file-system');

/** Returns the video's properties, or null for an unknown format. */
export async function readVideoInfo({ body }: FileData) {
  const { FileMode } = await loadFileSystem();
  const handle = (body as PhoneFile).open(FileMode.ReadOnly);
  try {
    const read = async (from: number, to: number) => {
      handle.offset = from;
      return handle.readBytes(to - from);
    };
    return await parseVideo(read, handle.size ?? 0);
  } finally {
    handle.close();
  }
}

/** Returns a copy of the video without private metadata. The picked file stays unchanged. */
export async function stripPrivateData(file: FileData, secrets: PrivateRange[]): Promise<FileData> {
  const { File, FileMode, Paths } = await loadFileSystem();
  const copy = new File(Paths.cache, `${newId()}.mp4`);
  await (file.body as PhoneFile).copy(copy);
  const handle = copy.open(FileMode.ReadWrite);
  try {
    for (const secret of secrets) {
      handle.offset = secret.from;
      await handle.writeBytes(blankBytesFor(secret));
    }
  } finally {
    handle.close();
  }
  return { body: copy, size: copy.size, type: file.type };
}

/** Deletes a video that was created by the app. */
export const deleteVideo = ({ body }: FileData) => (body as PhoneFile).delete();

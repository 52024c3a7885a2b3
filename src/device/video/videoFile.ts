import type { File as PhoneFile } from 'expo-file-system';
import { newId } from '../../core/text/ids';
import type { FileData } from '../files/readFile';
import { nothingFor, readFilm, type Secret } from './film';

const files = () => import('expo-file-system');

/** What a video is made of; null when nobody here knows. */
export async function readVideo({ body }: FileData) {
  const { FileMode } = await files();
  const handle = (body as PhoneFile).open(FileMode.ReadOnly);
  try {
    const read = async (from: number, to: number) => {
      handle.offset = from;
      return handle.readBytes(to - from);
    };
    return await readFilm(read, handle.size ?? 0);
  } finally {
    handle.close();
  }
}

/** The same video without what it tells besides; the picked file stays as it is. */
export async function withoutSecrets(file: FileData, secrets: Secret[]): Promise<FileData> {
  const { File, FileMode, Paths } = await files();
  const copy = new File(Paths.cache, `${newId()}.mp4`);
  await (file.body as PhoneFile).copy(copy);
  const handle = copy.open(FileMode.ReadWrite);
  try {
    for (const secret of secrets) {
      handle.offset = secret.from;
      await handle.writeBytes(nothingFor(secret));
    }
  } finally {
    handle.close();
  }
  return { body: copy, size: copy.size, type: file.type };
}

/** One that was made here. */
export const deleteVideo = ({ body }: FileData) => (body as PhoneFile).delete();

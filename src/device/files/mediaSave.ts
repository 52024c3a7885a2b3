import { PLATFORM } from '../../core/settings/platform';
import { withSystemUi } from '../systemUi';

export type SaveResult = { success: true; asset?: unknown } | { success: false; error: string };

/**
 * Returns the URI of a local file, since the photo library accepts no URLs. Downloads remote images first.
 */
async function downloadIfRemote(uri: string) {
  if (!/^https?:/i.test(uri)) return uri;
  const { File, Paths } = await import('expo-file-system');
  const type = /[?&]output=(\w+)/.exec(uri)?.[1] ?? /\.(\w{3,4})(\?|$)/.exec(uri)?.[1] ?? 'jpg';
  const file = new File(Paths.cache, `picture-${Date.now()}.${type}`);
  // Android: without an `onProgress` callback, the download blocks all other requests of the app until it is
  // complete.
  return (await File.downloadFileAsync(uri, file, { onProgress() {} })).uri;
}

/**
 * Adds the file to the app's own album. iOS: albums require access to all photos, so the file goes into the
 * library.
 */
async function add(file: string, albumName: string) {
  const { Album, Asset } = await import('expo-media-library');
  const album = PLATFORM === 'ios' ? undefined : await Album.get(albumName);
  if (album !== null) return Asset.create(file, album);
  const [asset] = await (await Album.create(albumName, [file])).getAssets();
  return asset;
}

/**
 * Saves an image from a file or URL into the phone's photo library. Needs only the permission to add photos.
 */
export const MediaSave = {
  async saveImage(fileUri: string, albumName = 'Dav Orozo'): Promise<SaveResult> {
    try {
      const { requestPermissionsAsync } = await import('expo-media-library');
      const writeOnly = true;
      if ((await withSystemUi(() => requestPermissionsAsync(writeOnly))).status !== 'granted') {
        return { success: false, error: 'Permission denied' };
      }
      return { success: true, asset: await add(await downloadIfRemote(fileUri), albumName) };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },
};

import { PLATFORM } from '../../core/settings/platform';
import { withSystemUi } from '../systemUi';

export type SaveResult = { success: true; asset?: unknown } | { success: false; error: string };

/** The photo library takes files of this phone only. */
async function downloadIfRemote(uri: string) {
  if (!/^https?:/i.test(uri)) return uri;
  const { File, Paths } = await import('expo-file-system');
  const type = /[?&]output=(\w+)/.exec(uri)?.[1] ?? /\.(\w{3,4})(\?|$)/.exec(uri)?.[1] ?? 'jpg';
  const file = new File(Paths.cache, `picture-${Date.now()}.${type}`);
  // An Android phone that isn't asked how far it is sends none of the app's requests until all of it is here.
  return (await File.downloadFileAsync(uri, file, { onProgress() {} })).uri;
}

/** An album of its own holds what the app has saved. An iPhone opens albums only to those who may see all pictures. */
async function add(file: string, albumName: string) {
  const { Album, Asset } = await import('expo-media-library');
  const album = PLATFORM === 'ios' ? undefined : await Album.get(albumName);
  if (album !== null) return Asset.create(file, album);
  const [asset] = await (await Album.create(albumName, [file])).getAssets();
  return asset;
}

/** Puts a picture, one of the phone or of the net, into the phone's photo library, with the right to add alone. */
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

import { outing } from './outing';

export type SaveResult = { success: true; asset?: unknown } | { success: false; error: string };

/** The photo library takes files of this phone only. */
async function fileOf(address: string) {
  if (!/^https?:/i.test(address)) return address;
  const { File, Paths } = await import('expo-file-system');
  const type = /[?&]output=(\w+)/.exec(address)?.[1] ?? /\.(\w{3,4})(\?|$)/.exec(address)?.[1] ?? 'jpg';
  return (await File.downloadFileAsync(address, new File(Paths.cache, `picture-${Date.now()}.${type}`))).uri;
}

/** Puts a picture, one of the phone or of the net, into an album of the phone's photo library. */
export const MediaSave = {
  async saveImage(fileUri: string, albumName = 'Dav Orozo'): Promise<SaveResult> {
    try {
      const { Album, Asset, requestPermissionsAsync } = await import('expo-media-library');
      if ((await outing(() => requestPermissionsAsync())).status !== 'granted') {
        return { success: false, error: 'Permission denied' };
      }
      const album = await Album.get(albumName);
      const asset = await Asset.create(await fileOf(fileUri));
      if (album) await album.add(asset);
      else await Album.create(albumName, [asset], true);
      return { success: true, asset };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },
};

import { outing } from './outing';

export type SaveResult = { success: true; asset?: unknown } | { success: false; error: string };

/** Puts a picture into an album of the phone's photo library. */
export const MediaSave = {
  async saveImage(fileUri: string, albumName = 'Dav Orozo'): Promise<SaveResult> {
    try {
      const { Album, Asset, requestPermissionsAsync } = await import('expo-media-library');
      if ((await outing(() => requestPermissionsAsync())).status !== 'granted') {
        return { success: false, error: 'Permission denied' };
      }
      const album = await Album.get(albumName);
      const asset = await Asset.create(fileUri);
      if (album) await album.add(asset);
      else await Album.create(albumName, [asset], true);
      return { success: true, asset };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },
};

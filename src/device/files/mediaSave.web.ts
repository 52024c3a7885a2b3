/*
 * Saves a picture in the browser by fetching it into a blob and downloading that through a
 * temporary object URL.
 */
import { downloadFile } from './downloadFile.web';
import type { SaveResult } from './mediaSave';

/** Browsers have no photo library, so images are downloaded. */
export const MediaSave = {
  async saveImage(fileUri: string, albumName = 'Dav Orozo'): Promise<SaveResult> {
    try {
      const response = await fetch(fileUri);
      if (!response.ok) throw new Error(`The picture is not there (${response.status})`);
      const file = await response.blob();
      const url = URL.createObjectURL(file);
      // The blob's type gives the ending: `image/png` becomes `.png`, and an empty type falls back
      // to `.jpg`.
      downloadFile(url, `${albumName}.${file.type.split('/')[1] || 'jpg'}`);
      setTimeout(() => URL.revokeObjectURL(url), 60_000);
      return { success: true };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },
};

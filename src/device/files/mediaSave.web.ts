import { download } from './download.web';
import type { SaveResult } from './mediaSave';

/** A browser has no photo library; pictures go to its downloads. */
export const MediaSave = {
  async saveImage(fileUri: string, albumName = 'Dav Orozo'): Promise<SaveResult> {
    try {
      const answer = await fetch(fileUri);
      if (!answer.ok) throw new Error(`The picture is not there (${answer.status})`);
      const file = await answer.blob();
      const address = URL.createObjectURL(file);
      download(address, `${albumName}.${file.type.split('/')[1] || 'jpg'}`);
      setTimeout(() => URL.revokeObjectURL(address), 60_000);
      return { success: true };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },
};

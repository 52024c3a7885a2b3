import { useState } from 'react';
import { pickMedia } from '../../device/files/pickMedia';
import type { PostEventAction } from '../postEventReducer';
import { type FormMediaItem, MAX_MEDIA_FILES, type PostForm } from '../postForm';
import type { FormProblem } from '../postProblems';
import { canScanPoster, scanPoster } from './scanPoster';

interface PosterScanOptions {
  dispatch: (action: PostEventAction) => void;
  fail: (problem: FormProblem) => void;
  /** Called if the device has no OCR, so that the user can paste the caption. */
  onPaste: () => void;
}

/** Adds a poster to the event's media and fills the form from its text if OCR is available. */
export function usePosterScan({ mediaItems }: PostForm, { dispatch, fail, onPaste }: PosterScanOptions) {
  /** Scan progress from 0 to 1, or null if no scan is running. */
  const [scanProgress, setScanProgress] = useState<number | null>(null);

  const scanAndFill = async () => {
    if (scanProgress !== null) return;
    const pickedMedia = await pickMedia({ quality: 0.9 });
    if (!pickedMedia) return fail({ errorText: 'Photo library access is required.' });
    const [poster] = pickedMedia;
    if (!poster) return;
    const { uri, mimeType, name = `poster_${Date.now()}.jpg` } = poster;
    const item: FormMediaItem = { uri, mimeType, name, type: 'image' };
    const isStillSelected = mediaItems.some((mediaItem) => mediaItem.uri === uri);
    const items = isStillSelected ? mediaItems : [...mediaItems, item].slice(0, MAX_MEDIA_FILES);
    const showNotice = (fillNotice: string) => dispatch({ type: 'say', fillNotice });
    dispatch({ type: 'change', changes: { mediaItems: items, posterMode: true } });
    if (!canScanPoster()) {
      onPaste();
      return showNotice(
        "Poster added. Paste the flyer's caption below and we'll fill the details in for you.",
      );
    }
    showNotice('');
    setScanProgress(0);
    const text = await scanPoster(uri, setScanProgress);
    setScanProgress(null);
    if (text) dispatch({ type: 'read', text });
    else showNotice("Couldn't read this poster — try the 'paste text' option, or fill in the details below.");
  };

  return { scanProgress, scanAndFill: () => void scanAndFill() };
}

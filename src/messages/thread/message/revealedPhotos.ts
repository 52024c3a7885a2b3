import { createKeyedStore, useKeyedValue } from '../../../core/store/keyedStore';
import { onSignOut } from '../../../core/store/userSession';

/** The photos of strangers that were looked at, by message. */
export const revealedPhotos = createKeyedStore(false);
onSignOut(revealedPhotos.clear);

export const useIsPhotoRevealed = (messageId: string) => useKeyedValue(revealedPhotos, messageId);

import { createKeyedStore, useKeyedValue } from '../../../core/store/keyedStore';
import { onSignOut } from '../../../core/store/userSession';

/** Photos of strangers that the user has revealed, by message id. */
export const revealedPhotos = createKeyedStore(false);
onSignOut(revealedPhotos.clear);

export const useIsPhotoRevealed = (messageId: string) => useKeyedValue(revealedPhotos, messageId);

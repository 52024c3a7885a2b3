import { openAddress } from '../core/text/openAddress';

/** Lets the person choose in the messenger who gets the text; false without one. */
export const sendByMessenger = (text: string): Promise<boolean> =>
  openAddress(`whatsapp://send?text=${encodeURIComponent(text)}`).then(
    () => true,
    () => false,
  );

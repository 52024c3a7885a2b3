import { MESSENGER_URL } from '../core/settings/settings';
import { openAddress } from '../core/text/openAddress';

/** Lets the person choose in the messenger who gets the text; false without one. */
export async function sendByMessenger(text: string): Promise<boolean> {
  // A browser does not tell whether an app is there.
  if (MESSENGER_URL) await openAddress(`${MESSENGER_URL}/?text=${encodeURIComponent(text)}`);
  return !!MESSENGER_URL;
}

export const inMessenger = (chat: string) => chat;

import { MESSENGER_URL } from '../core/settings/settings';
import { openUrl } from '../core/text/openUrl';

/** Lets the person choose in the messenger who gets the text; false without one. */
export async function shareViaMessenger(text: string): Promise<boolean> {
  // A browser does not tell whether an app is there.
  if (MESSENGER_URL) await openUrl(`${MESSENGER_URL}/?text=${encodeURIComponent(text)}`);
  return !!MESSENGER_URL;
}

export const messengerAppUrl = (chat: string) => chat;

import { MESSENGER_URL } from '../core/settings/settings';
import { openUrl } from '../core/text/openUrl';

/** Opens the messenger's web link with this text, so that the user can choose the recipient. */
export async function shareViaMessenger(text: string): Promise<boolean> {
  // Browsers can't detect whether an app is installed.
  if (MESSENGER_URL) await openUrl(`${MESSENGER_URL}/?text=${encodeURIComponent(text)}`);
  return !!MESSENGER_URL;
}

export const messengerAppUrl = (chat: string) => chat;

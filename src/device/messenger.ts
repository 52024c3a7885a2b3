import { openUrl } from '../core/text/openUrl';

/**
 * Opens the messenger with this text, so that the user can choose the recipient. Returns false if it isn't
 * installed.
 */
export const shareViaMessenger = (text: string): Promise<boolean> =>
  openUrl(`whatsapp://send?text=${encodeURIComponent(text)}`).then(
    () => true,
    () => false,
  );

/**
 * Converts a web chat link to the messenger app's own URL scheme. If the app isn't installed, opening that
 * URL fails, while the web link would open a download page.
 */
export const messengerAppUrl = (chat: string) => chat.replace(/^.*\/(\d+)\?/, 'whatsapp://send?phone=$1&');

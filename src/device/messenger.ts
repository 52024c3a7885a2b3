import { openUrl } from '../core/text/openUrl';

/** Lets the person choose in the messenger who gets the text; false without one. */
export const shareViaMessenger = (text: string): Promise<boolean> =>
  openUrl(`whatsapp://send?text=${encodeURIComponent(text)}`).then(
    () => true,
    () => false,
  );

/**
 * The same chat by the messenger's own address, which fails on a phone without it: the web one opens a page there that offers
 * the messenger, in place of a message.
 */
export const messengerAppUrl = (chat: string) => chat.replace(/^.*\/(\d+)\?/, 'whatsapp://send?phone=$1&');

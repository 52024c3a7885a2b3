import { openAddress } from '../core/text/openAddress';

/** Lets the person choose in the messenger who gets the text; false without one. */
export const sendByMessenger = (text: string): Promise<boolean> =>
  openAddress(`whatsapp://send?text=${encodeURIComponent(text)}`).then(
    () => true,
    () => false,
  );

/**
 * The same chat by the messenger's own address, which fails on a phone without it: the web one opens a page there that offers
 * the messenger, in place of a message.
 */
export const inMessenger = (chat: string) => chat.replace(/^.*\/(\d+)\?/, 'whatsapp://send?phone=$1&');

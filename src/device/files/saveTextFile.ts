import { share } from '../share';

/** Shares a text under a file name. Returns false if the user cancelled, null if sharing isn't available. */
export const saveTextFile = (name: string, text: string) => share({ message: text, title: name });

import { share } from '../share';

/** Hands a text on under its name; false when the user thought better of it, null when there is no way. */
export const saveTextFile = (name: string, text: string) => share({ message: text, title: name });

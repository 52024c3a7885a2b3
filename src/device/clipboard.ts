/*
 * Reads and writes the phone's clipboard; failures become false or empty text.
 */
import * as Clipboard from 'expo-clipboard';

export const copyText = (text: string): Promise<boolean> => Clipboard.setStringAsync(text).catch(() => false);

export const pasteText = (): Promise<string> => Clipboard.getStringAsync().catch(() => '');

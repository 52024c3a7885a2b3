import { share } from '../share';
import { downloadFile } from './downloadFile.web';

/**
 * Shares a text under a file name, or downloads it if there is no share sheet. Returns false if the user
 * cancelled.
 */
export async function saveTextFile(name: string, text: string): Promise<boolean | null> {
  const isShared = await share({ message: text, title: name });
  if (isShared !== null) return isShared;
  const address = URL.createObjectURL(new Blob([text], { type: 'text/csv' }));
  downloadFile(address, name);
  // The browser reads the URL asynchronously, so revoke it later.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  return true;
}

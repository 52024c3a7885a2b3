import { share } from '../share';
import { downloadFile } from './downloadFile.web';

/** Shares a text under its name, or downloads it where there is no share sheet; false when the user thought better of it. */
export async function saveTextFile(name: string, text: string): Promise<boolean | null> {
  const isShared = await share({ message: text, title: name });
  if (isShared !== null) return isShared;
  const address = URL.createObjectURL(new Blob([text], { type: 'text/csv' }));
  downloadFile(address, name);
  // The browser takes it over in its own time.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  return true;
}

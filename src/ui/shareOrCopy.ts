import { showToast } from '../core/toast';
import { copyText } from '../device/clipboard';
import { type ShareContent, share } from '../device/share';

/** Shares a text, or copies it if there is no share sheet. Returns false if both fail. */
export async function shareOrCopy(content: ShareContent): Promise<boolean> {
  if ((await share(content)) !== null) return true;
  const isCopied = await copyText(content.message);
  if (isCopied) showToast('Copied. Paste it wherever you want to share it.', 'success');
  return isCopied;
}

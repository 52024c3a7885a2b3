import { tell } from '../core/tell';
import { copyText } from '../device/clipboard';
import { type Shared, share } from '../device/share';

/** Without a share sheet the text is copied: it can be pasted anywhere. Answers whether it went either way. */
export async function shareOrCopy(shared: Shared): Promise<boolean> {
  if ((await share(shared)) !== null) return true;
  const isCopied = await copyText(shared.message);
  if (isCopied) tell('Copied. Paste it wherever you want to share it.', 'success');
  return isCopied;
}

import { Share } from 'react-native';
import { withSystemUi } from './systemUi';

export interface ShareContent {
  message: string;
  title?: string;
}

/** True when it was shared, false when the user thought better of it, null when there is no share sheet: copy instead. */
export async function share({ message, title }: ShareContent): Promise<boolean | null> {
  try {
    const { action } = await withSystemUi(() => Share.share({ message, title }), 1000);
    return action !== Share.dismissedAction;
  } catch {
    return null;
  }
}

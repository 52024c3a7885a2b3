import { Share } from 'react-native';
import { withSystemUi } from './systemUi';

export interface ShareContent {
  message: string;
  title?: string;
}

/** Returns true if shared, false if the user cancelled, or null if there is no share sheet. */
export async function share({ message, title }: ShareContent): Promise<boolean | null> {
  try {
    const { action } = await withSystemUi(() => Share.share({ message, title }), 1000);
    return action !== Share.dismissedAction;
  } catch {
    return null;
  }
}

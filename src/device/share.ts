import { Share } from 'react-native';
import { outing } from './outing';

export interface Shared {
  message: string;
  title?: string;
}

/** True when it was shared, false when the user thought better of it, null when there is no share sheet: copy instead. */
export async function share({ message, title }: Shared): Promise<boolean | null> {
  try {
    const { action } = await outing(() => Share.share({ message, title }), 1000);
    return action !== Share.dismissedAction;
  } catch {
    return null;
  }
}

import { Share } from 'react-native';

export interface Shared {
  message: string;
  title?: string;
}

/** True when it was shared, false when the user thought better of it, null when there is no share sheet: copy instead. */
export async function share({ message, title }: Shared): Promise<boolean | null> {
  try {
    return (await Share.share({ message, title })).action !== Share.dismissedAction;
  } catch {
    return null;
  }
}

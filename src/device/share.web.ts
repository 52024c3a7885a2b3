import type { ShareContent } from './share';

/** True when it was shared, false when the user thought better of it, null when there is no share sheet: copy instead. */
export async function share({ message, title }: ShareContent): Promise<boolean | null> {
  if (!navigator.share) return null;
  try {
    await navigator.share({ text: message, title });
    return true;
  } catch (error) {
    return (error as Error).name === 'AbortError' ? false : null;
  }
}

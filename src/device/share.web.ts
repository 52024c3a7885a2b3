import type { ShareContent } from './share';

/** Returns true if shared, false if the user cancelled, or null if there is no share sheet. */
export async function share({ message, title }: ShareContent): Promise<boolean | null> {
  if (!navigator.share) return null;
  try {
    await navigator.share({ text: message, title });
    return true;
  } catch (error) {
    return (error as Error).name === 'AbortError' ? false : null;
  }
}

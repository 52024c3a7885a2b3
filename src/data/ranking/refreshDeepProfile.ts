/** Recalculates the user's taste profile in the background. Loads the code on first use. */
export async function refreshDeepProfile(userId: string): Promise<void> {
  try {
    const { computeUserDeepProfile } = await import('./personalizationEngine');
    await computeUserDeepProfile(userId);
  } catch {}
}

/** Works out anew what a person likes, behind whatever they do next; the code loads when first needed. */
export async function refreshDeepProfile(userId: string): Promise<void> {
  try {
    const { computeUserDeepProfile } = await import('./personalizationEngine');
    await computeUserDeepProfile(userId);
  } catch {}
}

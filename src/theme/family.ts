/** Phones write in their own font by themselves. */
export const FAMILY: string | undefined = undefined;

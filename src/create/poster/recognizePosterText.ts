/** Phones have no reader: the caption is pasted there. */
export const hasPosterReader = false;

export const runScan = async (_uri: string, _onProgress?: (part: number) => void): Promise<string | null> =>
  null;

/** Phones have no OCR engine; users paste the caption instead. */
export const hasPosterReader = false;

export const runScan = async (
  _uri: string,
  _onProgress?: (progress: number) => void,
): Promise<string | null> => null;

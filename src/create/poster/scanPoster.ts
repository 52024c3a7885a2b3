import { feature } from '../../core/settings/features';
import { withTimeout } from '../../core/withTimeout';
import { hasPosterReader, runScan } from './recognizePosterText';

const SCAN_TIMEOUT_MS = 90_000;

/** Whether the words of a poster can be read from its picture here. */
export const canScanPoster = () => hasPosterReader && feature('posterScanner');

/** The words on a poster; null when there are none to be had, for whatever reason. */
export async function scanPoster(uri?: string | null, onProgress?: (part: number) => void) {
  if (!canScanPoster() || !uri) return null;
  return withTimeout(runScan(uri, onProgress), SCAN_TIMEOUT_MS, 'The scan').catch(() => null);
}

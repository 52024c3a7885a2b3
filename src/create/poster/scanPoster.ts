import { feature } from '../../core/settings/features';
import { withTimeout } from '../../core/withTimeout';
import { hasPosterReader, runScan } from './recognizePosterText';

const SCAN_TIMEOUT_MS = 90_000;

/** Returns whether this device can read text from posters. */
export const canScanPoster = () => hasPosterReader && feature('posterScanner');

/** Returns the poster's text, or null if there is none or the scan fails. */
export async function scanPoster(uri?: string | null, onProgress?: (progress: number) => void) {
  if (!canScanPoster() || !uri) return null;
  return withTimeout(runScan(uri, onProgress), SCAN_TIMEOUT_MS, 'The scan').catch(() => null);
}

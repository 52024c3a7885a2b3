import { withSystemUi } from './systemUi';

interface PermissionResult {
  granted: boolean;
}

/**
 * Requests a permission only if it isn't granted yet. Android: a repeated request covers the app briefly,
 * which would trigger the resume handlers in an endless loop.
 */
export const ensurePermission = async (
  getCurrent: () => Promise<PermissionResult>,
  request: () => Promise<PermissionResult>,
) => (await getCurrent()).granted || (await withSystemUi(request)).granted;

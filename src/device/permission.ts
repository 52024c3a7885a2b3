import { withSystemUi } from './systemUi';

interface PermissionResult {
  granted: boolean;
}

/**
 * Asks whoever has not said yes. Android covers the app also to repeat a yes: the app would seem to leave and come back
 * each time, and what begins on coming back would never end.
 */
export const ensurePermission = async (
  getCurrent: () => Promise<PermissionResult>,
  request: () => Promise<PermissionResult>,
) => (await getCurrent()).granted || (await withSystemUi(request)).granted;

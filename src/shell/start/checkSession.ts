import { backendServices } from '../../core/backend/backendClient';
import { keptSession } from '../../core/backend/ownSession';
import { SecurityService } from '../../core/backend/security';
import { isUnreachable } from '../session/problems';

/** Renews a sign-in that has run out, and ends it only when the backend refuses it. */
export async function checkSession() {
  if (!(await keptSession()) || (await SecurityService.validateSession()) !== false) return;
  try {
    const { auth } = await backendServices();
    const { data } = await auth.getSession();
    if (!data.session) return;
    const { error } = await auth.refreshSession();
    if (error && !isUnreachable(error)) await auth.signOut({ scope: 'local' });
  } catch {}
}

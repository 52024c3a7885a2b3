import { backendClient } from '../../core/backendClient';
import { SecurityService } from '../../core/security';
import { isUnreachable } from '../session/problems';

/** Renews a sign-in that has run out, and ends it only when the backend refuses it. */
export async function checkSession() {
  if ((await SecurityService.validateSession()) !== false) return;
  const { auth } = backendClient;
  try {
    const { data } = await auth.getSession();
    if (!data.session) return;
    const { error } = await auth.refreshSession();
    if (error && !isUnreachable(error)) await auth.signOut({ scope: 'local' });
  } catch {}
}

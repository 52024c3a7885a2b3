import { backendClient } from '../core/backend/backendClient';
import { getStoredSession } from '../core/backend/ownSession';
import { callRead } from '../core/backend/requests';
import { showToast } from '../core/toast';
import { createStillWantedCheck } from './createStillWantedCheck';
import { openProfile } from './screens';

const findByUsername = (username: string) => {
  return callRead(
    'openLinkedProfile',
    () => backendClient.rpc('shown_profile', { p_username: username }).select('id, username').maybeSingle(),
    { attempts: 2 },
  );
};

/**
 * Opens a profile by id or username, unless `isStillWanted()` is false by then. Returns whether it was
 * opened.
 */
export async function openLinkedProfile(
  person: { id?: string; username?: string },
  isStillWanted = createStillWantedCheck(),
): Promise<boolean> {
  if (person.id) return openProfile(person.id);
  if (!person.username) return false;
  const profile = await findByUsername(person.username);
  if (profile)
    return isStillWanted() && openProfile(profile.id, { id: profile.id, username: profile.username });
  if (profile === undefined)
    showToast('This profile could not be opened. Check your connection and try again.', 'error');
  // Only signed-in users can see the profiles of minors and of users who aren't discoverable.
  else if (await getStoredSession()) showToast(`There is nobody called @${person.username}.`);
  else showToast(`Nobody called @${person.username} can be seen without signing in.`);
  return false;
}

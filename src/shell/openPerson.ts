import { backendClient } from '../core/backend/backendClient';
import { keptSession } from '../core/backend/ownSession';
import { readTwice } from '../core/backend/requests';
import { tell } from '../core/tell';
import { openProfile } from './doors';
import { stillWaits } from './stillWaits';

const findByName = (username: string) => {
  return readTwice('openPerson', () =>
    backendClient.rpc('shown_profile', { p_username: username }).select('id, username').maybeSingle(),
  );
};

/** Opens the profile that a link names by id or by username, if that `isWanted` still; answers false when there is none. */
export async function openPerson(
  person: { id?: string; username?: string },
  isWanted = stillWaits(),
): Promise<boolean> {
  if (person.id) return openProfile(person.id);
  if (!person.username) return false;
  const found = await findByName(person.username);
  if (found) return isWanted() && openProfile(found.id, { id: found.id, username: found.username });
  if (found === undefined)
    tell('This profile could not be opened. Check your connection and try again.', 'error');
  // Children, and who can't be found, are shown to members alone.
  else if (await keptSession()) tell(`There is nobody called @${person.username}.`);
  else tell(`Nobody called @${person.username} can be seen without signing in.`);
  return false;
}

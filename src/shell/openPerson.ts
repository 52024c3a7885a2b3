import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { likeText } from '../core/backend/filters';
import { callRead } from '../core/backend/requests';
import { tell } from '../core/tell';
import { openProfile } from './doors';

/** A ghost is not found by name: it would say who stands behind the alias. */
async function findByName(username: string) {
  const row = await callRead('openPerson', () =>
    backendClient
      .from('profiles')
      .select('id, username, identity_mode')
      .ilike('username', likeText(username))
      .maybeSingle(),
  );
  return row?.identity_mode === 'ghost' && row.id !== (await currentUserId()) ? null : row;
}

/** Opens the profile that a link names by id or by username; answers false when there is none. */
export async function openPerson(person: { id?: string; username?: string }): Promise<boolean> {
  if (person.id) return openProfile(person.id);
  if (!person.username) return false;
  const found = await findByName(person.username);
  if (found) return openProfile(found.id, { id: found.id, username: found.username });
  tell(
    found === null
      ? `There is nobody called @${person.username}.`
      : 'This profile could not be opened. Check your connection and try again.',
    found === null ? 'info' : 'error',
  );
  return false;
}

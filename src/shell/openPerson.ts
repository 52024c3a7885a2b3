import { backendClient } from '../core/backendClient';
import { callRead } from '../core/calls';
import { tell } from '../core/notice';
import { openProfile } from './doors';

/** Opens the profile that a link names by id or by username; answers false when there is none. */
export async function openPerson(person: { id?: string; username?: string }): Promise<boolean> {
  if (person.id) return openProfile(person.id);
  if (!person.username) return false;
  const row = await callRead('openPerson', () =>
    backendClient.from('profiles').select('id').eq('username', person.username!).maybeSingle(),
  );
  if (row) return openProfile(row.id);
  tell(
    row === null
      ? `There is nobody called @${person.username}.`
      : 'This profile could not be opened. Check your connection and try again.',
    row === null ? 'info' : 'error',
  );
  return false;
}

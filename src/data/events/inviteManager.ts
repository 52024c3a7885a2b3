import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { Profile } from '../records';

export interface KinPerson
  extends Pick<Profile, 'id' | 'username' | 'display_name' | 'avatar_url' | 'vibe_score'> {
  first_name?: string | null;
  surname?: string | null;
  clan_name?: string | null;
}

type Names<T> = { firstName: T; surname: T; clan: T };

export interface Kin {
  groups: Names<KinPerson[]>;
  /** Everybody once. */
  all: KinPerson[];
  /** The person's own names that were looked for. */
  terms: Partial<Names<string>>;
}

/** The backend takes no more people at once. */
const MAX_INVITED = 600;

export const InviteManager = {
  /** People who share the signed-in person's first name, surname or clan. */
  async findKin(userId: string | null | undefined, { limit = 200 } = {}): Promise<Kin> {
    const kin = userId
      ? ((await callRead('InviteManager.findKin', () =>
          backendClient.rpc('find_kin', { p_limit: limit }),
        )) as unknown as Partial<Kin> | null | undefined)
      : null;
    const groups = { firstName: [], surname: [], clan: [], ...kin?.groups };
    const all = new Map<string, KinPerson>();
    for (const person of [...groups.firstName, ...groups.surname, ...groups.clan] as KinPerson[])
      if (!all.has(person.id)) all.set(person.id, person);
    return { groups, all: [...all.values()], terms: kin?.terms ?? {} };
  },

  /** Answers how many people were really invited. */
  async inviteToEvent(
    eventId: string | null | undefined,
    _eventTitle: string | null | undefined,
    userIds: (string | null | undefined)[],
    hostId: string,
    _hostName?: string | null,
  ): Promise<number> {
    const invited = [...new Set(userIds)].filter((id) => !!id && id !== hostId) as string[];
    if (!eventId || !invited.length) return 0;
    let count = 0;
    for (let start = 0; start < invited.length; start += MAX_INVITED)
      count +=
        (await callRead('InviteManager.inviteToEvent', () =>
          backendClient.rpc('invite_to_event', {
            p_event_id: eventId,
            p_user_ids: invited.slice(start, start + MAX_INVITED),
          }),
        )) ?? 0;
    return count;
  },
};

import type { PostgrestSingleResponse } from '@supabase/supabase-js';
import { backendClient } from '../../core/backend/backendClient';
import { callRead, refusalText, retryOnce } from '../../core/backend/requests';
import { type RowChange, watchRowChanges } from '../../core/backend/useRowChanges';
import { log } from '../../core/log';
import { newId } from '../../core/text/ids';
import { queryKey } from '../kit/cacheKeys';
import { dataOrThrow } from '../kit/dataOrThrow';
import { hasRow } from '../kit/hasRow';
import { invalidate } from '../kit/invalidate';
import { dedupe } from '../kit/queryCache';
import { NotificationService } from '../notifications/notificationService';
import type { Profile, Row } from '../records';
import { withBlockedNames } from './withBlockedNames';

export type Crew = Row<'crews'>;
export type CrewPerson = Pick<Profile, 'id' | 'username' | 'avatar_url'>;
/** A crew with the signed-in user's role and membership. */
export type OwnCrew = Crew & { _role: string; _membershipId: string };
export type CrewMember = Pick<Row<'crew_members'>, 'role' | 'joined_at'> & { membershipId: string } & Pick<
    Profile,
    'id'
  > &
  Partial<CrewPerson>;

export interface CrewInvite {
  id: string;
  created_at: string;
  crews: Crew;
  inviter: CrewPerson | null;
}

export interface NewCrew {
  /** Client-generated, so that a retry doesn't create a second crew. */
  id?: string;
  name: string;
  description?: string | null;
  icon?: string;
  color?: string;
}

export const CREW_NAME_REQUIRED = 'Give your crew a name.';
const CREATE_UNCONFIRMED = 'No connection. Try again: your crew is made once, however often you tap.';

/** Returns the stored data. Throws the backend's reason if there is one, else the given text. */
async function stored<T>(
  request: PromiseLike<PostgrestSingleResponse<T>>,
  fallbackError: string,
): Promise<T> {
  try {
    return await dataOrThrow(request);
  } catch (error) {
    log.error('CrewManager', error);
    throw new Error(refusalText(error) ?? fallbackError);
  } finally {
    invalidate('crew');
  }
}

/** Deletes a row. Throws if it still exists. */
async function remove<T extends 'crews' | 'crew_members'>(table: T, match: Partial<Row<T>>) {
  const request = backendClient
    .from(table as 'crews')
    .delete()
    .match(match)
    .select('id')
    .single();
  await stored(request, 'Could not update crew.').catch(async (error) => {
    // The deletion may have succeeded with its response lost.
    if ((await hasRow('CrewManager.remove', table, match)) !== false) throw error;
  });
}

const sortLatestFirst = <T>(rows: T[], timeOf: (row: T) => string) =>
  rows.sort((a, b) => Date.parse(timeOf(b)) - Date.parse(timeOf(a)));

/** Reads the user's crews and invitations in one request. */
const readCrews = (userId: string) =>
  dedupe(queryKey('crews', userId), () =>
    callRead('CrewManager.crews', () =>
      backendClient
        .from('crews')
        .select(
          '*, crew_members(id, role, joined_at), crew_invites(id, created_at, inviter:profiles!crew_invites_inviter_id_fkey(id, username, avatar_url))',
        )
        .eq('crew_members.user_id', userId)
        .eq('crew_invites.invitee_id', userId)
        .eq('crew_invites.status', 'pending'),
    ),
  );

/** Groups of friends. Reads return undefined if the request fails; writes throw if nothing was changed. */
export const CrewManager = {
  async createCrew({ id = newId(), name, description, icon, color }: NewCrew): Promise<Crew> {
    const p_name = name.trim();
    if (!p_name) throw new Error(CREW_NAME_REQUIRED);
    const crew = {
      p_id: id,
      p_name,
      p_description: description ?? undefined,
      p_icon: icon ?? 'account-group',
      p_color: color ?? '#7c3aed',
    };
    try {
      return await stored(backendClient.rpc('create_crew', crew).single(), 'Could not create crew.');
    } catch (error) {
      // The crew may have been created with the response lost.
      const existingCrew = await callRead('CrewManager.createCrew', () =>
        backendClient.from('crews').select('*').eq('id', id).maybeSingle(),
      );
      if (existingCrew) return existingCrew;
      throw existingCrew === null ? error : new Error(CREATE_UNCONFIRMED);
    }
  },

  /** Returns the user's crews, last joined first. */
  async listMyCrews(userId: string): Promise<OwnCrew[] | undefined> {
    const rows = await readCrews(userId);
    const joined = rows?.filter(({ crew_members: [ownMembership] }) => ownMembership);
    return (
      joined &&
      sortLatestFirst(joined, ({ crew_members: [ownMembership] }) => ownMembership.joined_at).map(
        ({ crew_members: [ownMembership], crew_invites: _, ...crew }) => ({
          ...crew,
          _role: ownMembership.role,
          _membershipId: ownMembership.id,
        }),
      )
    );
  },

  /** Returns the invitations, latest first. */
  async listMyInvites(userId: string): Promise<CrewInvite[] | undefined> {
    const rows = await readCrews(userId);
    const invites = rows?.flatMap(({ crew_members: ownMembership, crew_invites, ...crews }) =>
      ownMembership.length ? [] : crew_invites.map((invite) => ({ ...invite, crews })),
    );
    return invites && sortLatestFirst(invites, ({ created_at }) => created_at);
  },

  /**
   * Calls `onChange` for new invitations and memberships. `onRemoved` receives only the ID of a deleted row,
   * because DELETE events contain nothing else.
   */
  watchMemberships: (userId: string, onChange: () => void, onRemoved: (id: string) => void) =>
    watchRowChanges(
      `own_crews:${userId}`,
      [
        { table: 'crew_invites', event: 'INSERT', filter: `invitee_id=eq.${userId}` },
        { table: 'crew_invites', event: 'UPDATE', filter: `invitee_id=eq.${userId}` },
        { table: 'crew_members', event: 'INSERT', filter: `user_id=eq.${userId}` },
        ...['crew_invites', 'crew_members'].map((table) => ({
          table,
          event: 'DELETE' as const,
          onRow: ({ old }: RowChange) => onRemoved((old as { id: string }).id),
        })),
      ],
      { reload: onChange, resubscribe: true, isStrict: true },
    ),

  /** Returns the members in the order in which they joined, so the owner comes first. */
  async getMembers(crewId: string): Promise<CrewMember[] | undefined> {
    const rows = await callRead('CrewManager.getMembers', () =>
      backendClient
        .from('crew_members')
        .select('id, role, joined_at, user_id, profiles(id, username, avatar_url)')
        .eq('crew_id', crewId)
        .order('joined_at'),
    );
    return (await withBlockedNames(rows ?? undefined))?.map(
      ({ id: membershipId, user_id, profiles, ...member }) => ({
        ...member,
        ...profiles,
        id: user_id,
        membershipId,
      }),
    );
  },

  /** Calls `onJoin` for new members, and `onLeave` with the membership ID of a member who left. */
  watchMembers: (crewId: string, onJoin: () => void, onLeave: (membershipId: string) => void) =>
    watchRowChanges(
      `crew_members:${crewId}`,
      [
        { table: 'crew_members', event: 'INSERT', filter: `crew_id=eq.${crewId}` },
        { table: 'crew_members', event: 'DELETE', onRow: ({ old }) => onLeave((old as { id: string }).id) },
      ],
      { reload: onJoin, resubscribe: true },
    ),

  /** Returns followed people who can be invited, last followed first; `name` filters long lists. */
  getCandidates: (crewId: string, name = ''): Promise<CrewPerson[] | undefined> =>
    callRead('CrewManager.getCandidates', () =>
      backendClient.rpc('crew_candidates', { p_crew_id: crewId, p_name: name }),
    ),

  /** Invites a person, also again after a rejection, and notifies them. */
  async invite(crewId: string, inviterId: string, inviteeId: string): Promise<void> {
    const { id } = await stored(
      retryOnce(() =>
        backendClient
          .from('crew_invites')
          .upsert(
            { crew_id: crewId, inviter_id: inviterId, invitee_id: inviteeId, status: 'pending' },
            { onConflict: 'crew_id,invitee_id' },
          )
          .select('id')
          .single(),
      ),
      'Could not invite.',
    );
    void NotificationService.send('crew_invite', id);
  },

  async respondInvite(inviteId: string, accept: boolean): Promise<void> {
    const write = stored<unknown>(
      accept
        ? backendClient.rpc('accept_crew_invite', { p_invite_id: inviteId })
        : backendClient
            .from('crew_invites')
            .update({ status: 'declined' })
            .match({ id: inviteId, status: 'pending' })
            .select('id')
            .single(),
      'Could not respond.',
    );
    await write.catch(async (error) => {
      // The answer may have been stored with its response lost.
      const status = accept ? 'accepted' : 'declined';
      if (!(await hasRow('CrewManager.respondInvite', 'crew_invites', { id: inviteId, status }))) throw error;
    });
  },

  /** Removes a member. Used by members who leave and by owners. */
  async leaveCrew(crewId: string, userId: string): Promise<void> {
    await remove('crew_members', { crew_id: crewId, user_id: userId });
  },

  async deleteCrew(crewId: string): Promise<void> {
    await remove('crews', { id: crewId });
  },
};

import type { PostgrestSingleResponse } from '@supabase/supabase-js';
import { backendClient } from '../../core/backend/backendClient';
import { callRead, retryOnce } from '../../core/backend/requests';
import { type RowChange, watchRowChanges } from '../../core/backend/useRowChanges';
import { log } from '../../core/log';
import { newId } from '../../core/text/ids';
import { queryKey } from '../kit/cacheKeys';
import { dataOrThrow } from '../kit/dataOrThrow';
import { hasRow } from '../kit/hasRow';
import { invalidate } from '../kit/invalidate';
import { dedupe } from '../kit/queryCache';
import { refusalText } from '../kit/refusal';
import { NotificationService } from '../notifications/notificationService';
import type { Profile, Row } from '../records';
import { withBlockedNames } from './withBlockedNames';

export type Crew = Row<'crews'>;
export type CrewPerson = Pick<Profile, 'id' | 'username' | 'avatar_url'>;
/** A crew with what the signed-in person is in it. */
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
  /** Given by the phone, so that a second try makes no second crew. */
  id?: string;
  name: string;
  description?: string | null;
  icon?: string;
  color?: string;
}

export const NAME_REQUIRED = 'Give your crew a name.';
const CREATE_UNCONFIRMED = 'No connection. Try again: your crew is made once, however often you tap.';

/** What the write answers. What failed raises the backend's own reason, when it gives one, else these words. */
async function stored<T>(request: PromiseLike<PostgrestSingleResponse<T>>, otherwise: string): Promise<T> {
  try {
    return await dataOrThrow(request);
  } catch (error) {
    log.error('CrewManager', error);
    throw new Error(refusalText(error) ?? otherwise);
  } finally {
    invalidate('crew');
  }
}

/** Removes a row; raises while it is still there. */
async function remove<T extends 'crews' | 'crew_members'>(table: T, match: Partial<Row<T>>) {
  const request = backendClient
    .from(table as 'crews')
    .delete()
    .match(match)
    .select('id')
    .single();
  await stored(request, 'Could not update crew.').catch(async (error) => {
    // It may be gone, and only the backend's word of it got lost.
    if ((await hasRow('CrewManager.remove', table, match)) !== false) throw error;
  });
}

const sortLatestFirst = <T>(rows: T[], timeOf: (row: T) => string) =>
  rows.sort((a, b) => Date.parse(timeOf(b)) - Date.parse(timeOf(a)));

/** The person's crews and those that they may join: one request answers both lists. */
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

/** Groups of friends. Lists answer undefined when they could not be read; a write that changed nothing raises. */
export const CrewManager = {
  async createCrew({ id = newId(), name, description, icon, color }: NewCrew): Promise<Crew> {
    const p_name = name.trim();
    if (!p_name) throw new Error(NAME_REQUIRED);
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
      // It may be there, and only the answer got lost.
      const existingCrew = await callRead('CrewManager.createCrew', () =>
        backendClient.from('crews').select('*').eq('id', id).maybeSingle(),
      );
      if (existingCrew) return existingCrew;
      throw existingCrew === null ? error : new Error(CREATE_UNCONFIRMED);
    }
  },

  /** The latest joined first. */
  async listMyCrews(userId: string): Promise<OwnCrew[] | undefined> {
    const rows = await readCrews(userId);
    const joined = rows?.filter(({ crew_members: [own] }) => own);
    return (
      joined &&
      sortLatestFirst(joined, ({ crew_members: [own] }) => own.joined_at).map(
        ({ crew_members: [own], crew_invites: _, ...crew }) => ({
          ...crew,
          _role: own.role,
          _membershipId: own.id,
        }),
      )
    );
  },

  /** The latest first. */
  async listMyInvites(userId: string): Promise<CrewInvite[] | undefined> {
    const rows = await readCrews(userId);
    const invites = rows?.flatMap(({ crew_members: own, crew_invites, ...crews }) =>
      own.length ? [] : crew_invites.map((invite) => ({ ...invite, crews })),
    );
    return invites && sortLatestFirst(invites, ({ created_at }) => created_at);
  },

  /**
   * Tells when the person is asked into a crew, or stands in another one; of what is gone, a membership or an
   * invitation, the id alone is known.
   */
  watchOwn: (userId: string, onChange: () => void, onGone: (id: string) => void) =>
    watchRowChanges(
      `own_crews:${userId}`,
      [
        { table: 'crew_invites', event: 'INSERT', filter: `invitee_id=eq.${userId}` },
        { table: 'crew_invites', event: 'UPDATE', filter: `invitee_id=eq.${userId}` },
        { table: 'crew_members', event: 'INSERT', filter: `user_id=eq.${userId}` },
        ...['crew_invites', 'crew_members'].map((table) => ({
          table,
          event: 'DELETE' as const,
          onRow: ({ old }: RowChange) => onGone((old as { id: string }).id),
        })),
      ],
      { reload: onChange, resubscribe: true, isStrict: true },
    ),

  /** In the order in which they joined, the owner first. */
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

  /** Tells when somebody joins or leaves; whoever left is known by the membership alone. */
  watchMembers: (crewId: string, onJoin: () => void, onLeave: (membershipId: string) => void) =>
    watchRowChanges(
      `crew_members:${crewId}`,
      [
        { table: 'crew_members', event: 'INSERT', filter: `crew_id=eq.${crewId}` },
        { table: 'crew_members', event: 'DELETE', onRow: ({ old }) => onLeave((old as { id: string }).id) },
      ],
      { reload: onJoin, resubscribe: true },
    ),

  /** Whom the person follows and may ask to join, the latest followed first; of many, those who go by such a name. */
  getCandidates: (crewId: string, name = ''): Promise<CrewPerson[] | undefined> =>
    callRead('CrewManager.getCandidates', () =>
      backendClient.rpc('crew_candidates', { p_crew_id: crewId, p_name: name }),
    ),

  /** Asks somebody to join, again if need be, and tells them. */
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
      // It may be answered, and only the backend's word of it got lost.
      const status = accept ? 'accepted' : 'declined';
      if (!(await hasRow('CrewManager.respondInvite', 'crew_invites', { id: inviteId, status }))) throw error;
    });
  },

  /** By themselves, or sent away by the owner. */
  async leaveCrew(crewId: string, userId: string): Promise<void> {
    await remove('crew_members', { crew_id: crewId, user_id: userId });
  },

  async deleteCrew(crewId: string): Promise<void> {
    await remove('crews', { id: crewId });
  },
};

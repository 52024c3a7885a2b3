import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';
import { queryKey } from '../kit/cacheKeys';
import { hasRow } from '../kit/hasRow';
import { invalidate } from '../kit/invalidate';
import { QueryCache } from '../kit/queryCache';
import { removeRow } from '../kit/removeRow';

export type EventRole = 'co_host' | 'moderator' | 'scanner' | 'vip_manager';

/** A member of an event's team, as the author sees them. */
export interface TeamMember {
  /** ID of the role assignment. */
  id: string;
  user_id: string;
  role: EventRole;
  username: string;
  avatar_url: string | null;
}

export interface EventRights {
  /** Assigned role; null for the organiser, who has all rights. */
  role: EventRole | null;
  loading: boolean;
  isOrganiser: boolean;
  isCoHost: boolean;
  isModerator: boolean;
  canPost: boolean;
  canModerate: boolean;
  canScan: boolean;
  canManageVIP: boolean;
  hasRole: boolean;
}

export function rightsOf({
  role = null,
  isOrganiser = false,
  loading = false,
}: Partial<Pick<EventRights, 'role' | 'isOrganiser' | 'loading'>>): EventRights {
  const isCoHost = isOrganiser || role === 'co_host';
  const isModerator = isCoHost || role === 'moderator';
  return {
    role: isOrganiser ? null : role,
    loading: loading && !isOrganiser,
    isOrganiser,
    isCoHost,
    isModerator,
    canPost: isCoHost,
    canModerate: isModerator,
    canScan: isModerator || role === 'scanner',
    canManageVIP: isCoHost || role === 'vip_manager',
    hasRole: isOrganiser || role !== null,
  };
}

const CACHE_TTL_MS = 60_000;
const roleKey = (eventId: string, userId: string) => queryKey('event_role', eventId, userId);

export const EventRoles = {
  /** Returns the role if it was read less than a minute ago, else undefined. */
  getCached: (eventId: string, userId: string) =>
    QueryCache.get<{ role: EventRole | null }>(roleKey(eventId, userId))?.role,

  /**
   * Returns the last known role if the request fails, so that the team can work offline; undefined if there
   * is none.
   */
  async read(eventId: string, userId: string): Promise<EventRole | null | undefined> {
    const row = await callRead(
      'EventRoles.read',
      () =>
        backendClient
          .from('event_roles')
          .select('role')
          .match({ event_id: eventId, user_id: userId })
          .maybeSingle(),
      { attempts: 2 },
    );
    if (row === undefined)
      return QueryCache.getStale<{ role: EventRole | null }>(roleKey(eventId, userId))?.role;
    const role = (row?.role as EventRole | undefined) ?? null;
    QueryCache.set(roleKey(eventId, userId), { role }, CACHE_TTL_MS);
    return role;
  },

  /** Returns the team for the event's author; undefined if the request fails. */
  team: (eventId: string) =>
    callRead('EventRoles.team', () => backendClient.rpc('event_team', { p_event_id: eventId })) as Promise<
      TeamMember[] | undefined
    >,

  /** Assigns a role; the backend notifies the guest. If it refuses, `reason` says why. */
  async assign(eventId: string, userId: string, role: EventRole) {
    const id = newId();
    const { isStored, reason } = await callStore(
      'EventRoles.give',
      () => backendClient.from('event_roles').insert({ id, event_id: eventId, user_id: userId, role }),
      { newId: id },
    );
    // The write may have succeeded with its response lost.
    const hasRole =
      isStored ||
      (await hasRow('EventRoles.give', 'event_roles', { event_id: eventId, user_id: userId, role }));
    if (hasRole) invalidateEventRoleCache(eventId);
    // Hide this reason, because it would reveal a block.
    return { isStored: !!hasRole, reason: reason?.includes('with this person') ? null : reason };
  },

  async revoke({ id }: Pick<TeamMember, 'id'>, eventId: string) {
    const isGone = await removeRow('EventRoles.revoke', 'event_roles', { id });
    if (isGone) invalidateEventRoleCache(eventId);
    return isGone;
  },
};

export const invalidateEventRoleCache = (eventId: string) => invalidate('eventRoles', { eventId });

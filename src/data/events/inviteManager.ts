import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

export type SharedNameType = 'firstName' | 'surname' | 'clan';

/** Number of people who share a name with the signed-in user. Their identities stay private. */
export interface SharedNameCounts {
  /** The user's own names; "" if not set. */
  terms: Record<SharedNameType, string>;
  /** Number of people for each combination of shared names. Fewer than three aren't counted, for privacy. */
  shared: { names: SharedNameType[]; total: number }[];
}

/** Returns how many people share at least one of the names, each counted once; 0 if there are too few. */
export const countPeopleSharingNames = (
  { shared }: SharedNameCounts,
  selectedNames: readonly SharedNameType[],
) =>
  shared
    .filter(({ names }) => names.every((name) => selectedNames.includes(name)))
    .reduce((sum, { names, total }) => sum + (names.length % 2 ? total : -total), 0);

/** Maximum per request in the backend. */
const MAX_INVITED = 600;

export const InviteManager = {
  /**
   * Returns how many people share a name with the user; null for signed-out users, undefined if the request
   * fails.
   */
  findKin: () =>
    callRead('InviteManager.findKin', () => backendClient.rpc('find_kin')) as Promise<
      SharedNameCounts | null | undefined
    >,

  /**
   * Invites everyone who shares one of the names. Returns their number, null if there are too few, undefined
   * if the request fails.
   */
  inviteKin: (eventId: string, names: SharedNameType[]) =>
    callRead(
      'InviteManager.inviteKin',
      () => backendClient.rpc('invite_kin', { p_event_id: eventId, p_names: names }),
      { attempts: 2 },
    ) as Promise<number | null | undefined>,

  /** Returns how many people were invited. */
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

import { backendClient } from '../../core/backend/backendClient';
import { callRead, ONE_RETRY } from '../../core/backend/requests';

export type SharedNameType = 'firstName' | 'surname' | 'clan';

/** How many people share a name with the signed-in person. Who they are is told to nobody. */
export interface SharedNameCounts {
  /** The person's own names, "" where they gave none. */
  terms: Record<SharedNameType, string>;
  /** How many share all of these names; fewer than three are never counted. */
  shared: { names: SharedNameType[]; total: number }[];
}

/** How many people share one of these names, nobody counted twice; 0 when there are too few to be counted. */
export const countPeopleSharing = ({ shared }: SharedNameCounts, selectedNames: readonly SharedNameType[]) =>
  shared
    .filter(({ names }) => names.every((name) => selectedNames.includes(name)))
    .reduce((sum, { names, total }) => sum + (names.length % 2 ? total : -total), 0);

/** The backend takes no more people at once. */
const MAX_INVITED = 600;

export const InviteManager = {
  /** Null for a guest, undefined when it could not be read. */
  findKin: () =>
    callRead('InviteManager.findKin', () => backendClient.rpc('find_kin')) as Promise<
      SharedNameCounts | null | undefined
    >,

  /** Invites all who share one of these names; answers how many, null when they are too few to be counted, undefined when it failed. */
  inviteKin: (eventId: string, names: SharedNameType[]) =>
    callRead(
      'InviteManager.inviteKin',
      [() => backendClient.rpc('invite_kin', { p_event_id: eventId, p_names: names })],
      undefined,
      ONE_RETRY,
    ) as Promise<number | null | undefined>,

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

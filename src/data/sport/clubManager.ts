import { backendClient } from '../../core/backend/backendClient';
import { containsPattern } from '../../core/backend/filters';
import { callRead, retryOnce } from '../../core/backend/requests';
import { localDay } from '../../core/time/time';
import { dataOrThrow } from '../kit/dataOrThrow';
import { invalidate } from '../kit/invalidate';
import type { Insert, Update } from '../records';

/** Reads and writes clubs. Writes throw backend errors. */
export const ClubManager = {
  /** Creates a club with its owner as first member. A client-generated `id` prevents duplicates on retry. */
  async create(ownerId: string, fields: Omit<Insert<'clubs'>, 'owner_id'>) {
    const club = await dataOrThrow(
      backendClient
        .from('clubs')
        .upsert({ ...fields, owner_id: ownerId })
        .select()
        .single(),
    );
    invalidate('club', { userId: ownerId });
    return club;
  },

  async update(clubId: string, fields: Update<'clubs'>) {
    const club = await dataOrThrow(
      retryOnce(() =>
        backendClient
          .from('clubs')
          .update({ ...fields, updated_at: new Date().toISOString() })
          .eq('id', clubId)
          .select()
          .single(),
      ),
    );
    invalidate('club', { userId: club.owner_id });
    return club;
  },

  /** Returns a club; null if it doesn't exist, undefined if the request fails. */
  getById: (clubId: string) =>
    callRead('ClubManager.getById', () =>
      backendClient
        .from('clubs')
        .select('*, profiles(username, avatar_url, is_verified)')
        .eq('id', clubId)
        .maybeSingle(),
    ),

  getByOwner: (ownerId: string) =>
    callRead(
      'ClubManager.getByOwner',
      () =>
        backendClient
          .from('clubs')
          .select('*')
          .match({ owner_id: ownerId, is_active: true })
          .order('created_at', { ascending: false }),
      { fallback: [] },
    ),

  /**
   * Finds clubs by name, largest first, because only a few are shown and anyone can create a club with the
   * same name.
   */
  search: (text: string, sportType?: string | null) =>
    callRead(
      'ClubManager.search',
      () => {
        const query = backendClient
          .from('clubs')
          .select('id, name, short_name, sport_type, logo_url, city, members_count, is_verified')
          .eq('is_active', true)
          .ilike('name', containsPattern(text.trim()))
          .order('members_count', { ascending: false })
          .limit(20);
        return sportType ? query.eq('sport_type', sportType) : query;
      },
      { fallback: [] },
    ),

  /**
   * Returns past events of the club's teams, newest first, then upcoming ones. Cancelled events without
   * results are omitted. Undefined if the request fails.
   */
  async getEventHistory(clubId: string) {
    const entries = await callRead('ClubManager.getEventHistory', () =>
      backendClient
        .from('sport_teams')
        .select(
          'id, name, won, drawn, lost, points, events!inner(id, title, event_date, end_date, category, status)',
        )
        .eq('club_id', clubId)
        .order('created_at', { ascending: false }),
    );
    const today = localDay();
    const isUpcomingEntry = (entry: { events: { event_date: string | null } }) =>
      Number((entry.events.event_date ?? '') > today);
    return entries
      ?.filter(({ events, won, drawn, lost }) => events.status !== 'cancelled' || won + drawn + lost > 0)
      .sort((a, b) => isUpcomingEntry(a) - isUpcomingEntry(b));
  },
};

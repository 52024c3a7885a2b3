import { backendClient } from '../../core/backend/backendClient';
import { callRead, isDuplicateId, retryOnce } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';
import { utcDay } from '../../core/time/time';
import { dataOrThrow } from '../kit/dataOrThrow';
import { invalidate } from '../kit/invalidate';
import { NotificationService } from '../notifications/notificationService';
import { withBlockedNames } from '../people/withBlockedNames';
import type { Insert, Update } from '../records';

type MembershipFields = Omit<Insert<'club_memberships'>, 'club_id' | 'user_id' | 'role'>;

/** Writes raise the backend's error, for the screen to show. */
export const MembershipManager = {
  /** Undefined when it could not be read. */
  getRoster: async (clubId: string, activeOnly = true) =>
    withBlockedNames(
      await callRead('MembershipManager.getRoster', () => {
        const query = backendClient
          .from('club_memberships')
          .select('*, profiles(id, username, display_name, avatar_url, is_verified)')
          .eq('club_id', clubId)
          .order('role')
          .order('display_name');
        return activeOnly ? query.eq('is_active', true) : query;
      }),
      () =>
        callRead('MembershipManager.getRoster names', () =>
          backendClient.rpc('club_names', { p_club_id: clubId }),
        ),
    ),

  /** The latest joined first; undefined when they could not be read. */
  getPlayerClubs: (userId: string) =>
    callRead('MembershipManager.getPlayerClubs', () =>
      backendClient
        .from('club_memberships')
        .select('*, clubs(id, name, short_name, logo_url, sport_type, city)')
        .match({ user_id: userId, is_active: true })
        .order('joined_at', { ascending: false }),
    ),

  add: (clubId: string, userId: string, role = 'player', further: MembershipFields = {}) =>
    dataOrThrow(
      backendClient
        .from('club_memberships')
        .insert({ ...further, club_id: clubId, user_id: userId, role })
        .select()
        .single(),
    ),

  /** By the club's owner, or by the member who leaves: they stay in the club's history. */
  async remove(membershipId: string): Promise<void> {
    const { user_id } = await dataOrThrow(
      retryOnce(() =>
        backendClient
          .from('club_memberships')
          .update({ is_active: false, left_at: utcDay() })
          .eq('id', membershipId)
          .select('user_id')
          .single(),
      ),
    );
    invalidate('club', { userId: user_id });
  },

  updateRole: (membershipId: string, role: string, further: Update<'club_memberships'> = {}) =>
    dataOrThrow(
      retryOnce(() =>
        backendClient
          .from('club_memberships')
          .update({ ...further, role })
          .eq('id', membershipId)
          .select()
          .single(),
      ),
    ),

  isMember: (clubId: string, userId: string) =>
    callRead(
      'MembershipManager.isMember',
      () =>
        backendClient
          .from('club_memberships')
          .select('id, role')
          .match({ club_id: clubId, user_id: userId, is_active: true })
          .maybeSingle(),
      null,
    ),

  /** Asks somebody to join, and tells them. With an `id` from the phone a second try is the same invitation. */
  async invite(
    clubId: string,
    inviterId: string,
    inviteeId: string,
    role = 'player',
    message = '',
    id = newId(),
  ) {
    const invitations = () => backendClient.from('club_invitations');
    const insertResponse = await invitations()
      .insert({ id, club_id: clubId, inviter_id: inviterId, invitee_id: inviteeId, role, message })
      .select()
      .single();
    const invitation = await dataOrThrow(
      isDuplicateId(insertResponse.error)
        ? invitations().select().eq('id', id).single()
        : Promise.resolve(insertResponse),
    );
    void NotificationService.send('follow', invitation.id);
    return invitation;
  },

  /** The newest first; undefined when they could not be read. */
  getPendingInvitations: (userId: string) =>
    callRead('MembershipManager.getPendingInvitations', () =>
      backendClient
        .from('club_invitations')
        .select(
          '*, clubs(id, name, logo_url, sport_type, city), profiles!club_invitations_inviter_id_fkey(username, avatar_url)',
        )
        .match({ invitee_id: userId, status: 'pending' })
        .gt('expires_at', new Date().toISOString())
        .order('created_at', { ascending: false }),
    ),

  /** Accepting makes the person a member in the same step. */
  async respondToInvitation(invitationId: string, accept: boolean) {
    const invitations = () => backendClient.from('club_invitations');
    const status = accept ? 'accepted' : 'declined';
    const answered = await dataOrThrow(
      invitations().update({ status }).match({ id: invitationId, status: 'pending' }).select().single(),
    ).catch(async (error) => {
      // It may be answered, and only the backend's word of it got lost.
      const { data } = await invitations().select().match({ id: invitationId, status }).maybeSingle();
      if (!data) throw error;
      return data;
    });
    invalidate('clubInvitation', { userId: answered.invitee_id });
    return answered;
  },
};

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

/** Manages club members and invitations. Writes throw backend errors. */
export const MembershipManager = {
  /** Returns the club's members; undefined if the request fails. */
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

  /** Returns the user's clubs, last joined first; undefined if the request fails. */
  getPlayerClubs: (userId: string) =>
    callRead('MembershipManager.getPlayerClubs', () =>
      backendClient
        .from('club_memberships')
        .select('*, clubs(id, name, short_name, logo_url, sport_type, city)')
        .match({ user_id: userId, is_active: true })
        .order('joined_at', { ascending: false }),
    ),

  add: (clubId: string, userId: string, role = 'player', fields: MembershipFields = {}) =>
    dataOrThrow(
      backendClient
        .from('club_memberships')
        .insert({ ...fields, club_id: clubId, user_id: userId, role })
        .select()
        .single(),
    ),

  /**
   * Ends a membership, for the club's owner and for members who leave. The row stays in the club's history.
   */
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

  updateRole: (membershipId: string, role: string, fields: Update<'club_memberships'> = {}) =>
    dataOrThrow(
      retryOnce(() =>
        backendClient
          .from('club_memberships')
          .update({ ...fields, role })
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
      { fallback: null },
    ),

  /** Invites a person and notifies them. The `id` prevents duplicates on retry. */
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

  /** Returns the invitations, newest first; undefined if the request fails. */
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

  /** Answers an invitation. Accepting it also adds the user to the club. */
  async respondToInvitation(invitationId: string, accept: boolean) {
    const invitations = () => backendClient.from('club_invitations');
    const status = accept ? 'accepted' : 'declined';
    const answered = await dataOrThrow(
      invitations().update({ status }).match({ id: invitationId, status: 'pending' }).select().single(),
    ).catch(async (error) => {
      // The answer may have been stored with its response lost.
      const { data } = await invitations().select().match({ id: invitationId, status }).maybeSingle();
      if (!data) throw error;
      return data;
    });
    invalidate('clubInvitation', { userId: answered.invitee_id });
    return answered;
  },
};

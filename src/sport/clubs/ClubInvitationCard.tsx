import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import { invalidate } from '../../data/kit/invalidate';
import { MembershipManager } from '../../data/sport/membershipManager';
import { ReportButton } from '../../eventkit/ReportButton';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { useMisTapGuard } from '../../ui/useMisTapGuard';
import { clubAvatarProps } from './clubAvatarProps';
import { clubErrorText } from './clubErrorText';
import type { ClubInvitation } from './useOwnClubs';

/** Invitation to join a club. */
export function ClubInvitationCard({ invitation }: { invitation: ClubInvitation }) {
  const colors = useColors();
  const { id, role, message, clubs: club, profiles: inviter } = invitation;
  const name = club?.name ?? 'this club';
  const [busy, setBusy] = useState<'accept' | 'decline' | null>(null);
  const isIntentional = useMisTapGuard(id);

  const respond = async (accepts: boolean) => {
    if (!isIntentional()) return;
    setBusy(accepts ? 'accept' : 'decline');
    try {
      await MembershipManager.respondToInvitation(id, accepts);
      if (accepts) showToast(`Joined ${name}`, 'success');
    } catch (error) {
      showToast(
        clubErrorText(error, 'Your answer may not have arrived. Check your connection and try again.'),
        'error',
      );
      setBusy(null);
      // The invitation may have been withdrawn, or answered although the response was lost.
      invalidate('clubInvitation', { userId: invitation.invitee_id });
    }
  };

  return (
    <View style={[styles.card, { backgroundColor: colors.fill }]}>
      <PersonRow
        avatar={clubAvatarProps(club, colors.primary, 44)}
        title={name}
        titleLines={2}
        caption={`Invited as ${role}`}
        note={inviter?.username ? `from @${inviter.username}` : undefined}
        end={<ReportButton kind="club" id={invitation.club_id} subject={`club ${name}`} />}
      />
      {!!message && (
        <Text variant="cardBody" color="muted">
          “{message}”
        </Text>
      )}
      <View style={styles.answers}>
        <Button
          kind="smallOutline"
          label="Decline"
          accessibilityLabel={`Decline ${name}`}
          disabled={!!busy}
          busy={busy === 'decline'}
          onPress={() => void respond(false)}
          style={styles.answer}
        />
        <Button
          kind="smallSoft"
          label="Accept"
          accessibilityLabel={`Accept ${name}`}
          disabled={!!busy}
          busy={busy === 'accept'}
          onPress={() => void respond(true)}
          style={styles.answer}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: ROW_GAP, padding: ROW_GAP, borderRadius: RADIUS.glass },
  answers: { flexDirection: 'row', gap: SPACING.sm },
  answer: { flex: 1, minHeight: 44, borderRadius: 22 },
});

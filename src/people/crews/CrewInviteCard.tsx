/*
 * Shows one crew invitation with buttons to join or decline. Both buttons go through `respond`,
 * which filters out accidental and repeated taps, sends the answer, shows the result and then
 * tells the parent through `onResponded`. The card does not hide itself: it disappears when the
 * parent's refreshed list no longer contains the invitation.
 */
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { type CrewInvite, CrewManager } from '../../data/people/crewManager';
import { ReportButton } from '../../eventkit/ReportButton';
import { alpha, blendOver, GUTTER, on, RADIUS, ROW_GAP, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useIsTextLarge } from '../../ui/useIsTextLarge';
import { useMisTapGuard } from '../../ui/useMisTapGuard';
import { CrewIcon } from './CrewIcon';
import { useCrewStyle } from './crewStyle';

export function CrewInviteCard({ invite, onResponded }: { invite: CrewInvite; onResponded: () => void }) {
  const colors = useColors();
  const isTextLarge = useIsTextLarge();
  // `crews` holds the single crew the invitation is for, so it is renamed. `inviter` may be
  // missing, in which case the text says "someone".
  const { crews: crew, inviter } = invite;
  const crewStyle = useCrewStyle(crew);
  const [isBusy, startWork, endWork] = useBusy();
  // Tied to the invitation's id, so the guard concerns this invitation and not the position of the
  // card on screen.
  const isIntentional = useMisTapGuard(invite.id);

  const respond = async (accepts: boolean) => {
    // The order matters: the guard is asked before the lock is taken. The other way round, a tap
    // rejected by the guard would leave the card busy with no request running to release it.
    if (!isIntentional() || !startWork()) return;
    try {
      await CrewManager.respondInvite(invite.id, accepts);
      // Joining is reported as a success, declining as plain information.
      showToast(accepts ? `Joined ${crew.name}` : 'Invite declined', accepts ? 'success' : 'info');
    } catch (error) {
      showToast((error as Error).message, 'error');
      // Only a failure unlocks the buttons, so the user can try again. After a success they stay
      // disabled until the card is removed, which prevents a second answer to the same invitation.
      endWork();
    }
    // Refetch after an error too: the invitation may have been withdrawn.
    onResponded();
  };

  // The crew's color tints the card at 14% over the screen background and the border at 50%. The
  // join button uses the full color, with its text color derived by `on`.
  return (
    <View
      style={[
        styles.card,
        {
          backgroundColor: blendOver(alpha(crewStyle.color, 0.14), colors.background),
          borderColor: alpha(crewStyle.color, 0.5),
        },
      ]}
    >
      <CrewIcon {...crewStyle} />
      <View style={[styles.text, isTextLarge && styles.large]}>
        <View style={styles.title}>
          <Text variant="row" numberOfLines={2} style={styles.name}>
            {crew.name}
          </Text>
          <ReportButton kind="crew" id={crew.id} subject={`crew ${crew.name}`} />
        </View>
        <Text variant="caption" numberOfLines={2}>
          {inviter?.username ? `@${inviter.username}` : 'someone'} invited you
        </Text>
      </View>
      <View style={styles.buttons}>
        <PressableScale
          accessibilityLabel={`Join ${crew.name}`}
          accessibilityState={{ disabled: isBusy, busy: isBusy }}
          disabled={isBusy}
          hitSlop={2}
          onPress={() => void respond(true)}
          style={[styles.join, { backgroundColor: crewStyle.color, opacity: isBusy ? 0.6 : 1 }]}
        >
          <Text variant="label" color={on(crewStyle.color)} style={styles.heavy}>
            Join
          </Text>
        </PressableScale>
        <IconButton
          icon="x"
          label={`Decline ${crew.name}`}
          size={40}
          disabled={isBusy}
          onPress={() => void respond(false)}
        />
      </View>
    </View>
  );
}

/**
 * `flex-end` moves the buttons to the right edge once they wrap. The join button is at least 40
 * high, and its `hitSlop` of 2 above and below makes that 44 to touch.
 */
const styles = StyleSheet.create({
  card: {
    minHeight: 72,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    justifyContent: 'flex-end',
    gap: ROW_GAP,
    padding: ROW_GAP,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
  },
  // If less width remains, the buttons wrap below the text.
  text: { flex: 1, minWidth: 150, gap: 2 },
  large: { minWidth: 200 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  title: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  name: { flexShrink: 1 },
  join: { minHeight: 40, borderRadius: 20, paddingHorizontal: GUTTER, justifyContent: 'center' },
  heavy: { fontWeight: '800' },
});

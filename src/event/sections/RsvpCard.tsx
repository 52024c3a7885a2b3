import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { confirmAction } from '../../core/confirm';
import { eventStore, type ViewerStatus } from '../../eventkit/eventStore';
import { type ActiveRsvpStatus, RSVP_OPTIONS } from '../../eventkit/rsvp/rsvpOptions';
import { useContinueAfterSignIn } from '../../eventkit/useContinueAfterSignIn';
import { SPACING } from '../../theme';
import { ChoiceTile, THIRD_WIDTH_STYLE } from '../../ui/ChoiceTile';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { GlassView } from '../../ui/glass/GlassView';
import { Text } from '../../ui/Text';
import { EntryPrice } from '../rsvp/EntryPrice';
import { NextStepButton, RsvpOrWaitlistButton } from '../rsvp/NextStepButton';
import { RsvpVisibility } from '../rsvp/RsvpVisibility';
import type { EventPageProps } from '../useEventPage';

/** Shows the price and the RSVP options in the two-pane layout. */
export function RsvpCard({ page }: EventPageProps) {
  const { userId, viewerStatus, isSoldOut, isScanning, canAnswer } = page;
  const tappedStatus = useRef<ActiveRsvpStatus | null>(null);
  const afterSignIn = useContinueAfterSignIn(userId, async (isFromTap) => {
    const status = tappedStatus.current;
    if (!isFromTap || !status) return;
    // After signing in, the user may turn out to have a spot already.
    await page.refresh();
    if (canAnswer && (await confirmChange(status, eventStore.viewerStatus(page.event.id))))
      void page.answer(status);
  });
  const isGoing = viewerStatus.rsvp === 'going';
  const rsvp = page.unsentRsvp ?? viewerStatus.rsvp;
  /** Asks before giving up a spot, as others can take it at once. */
  const confirmChange = (
    status: ActiveRsvpStatus,
    { rsvp, tier, line: waitlistKey }: ViewerStatus = viewerStatus,
  ) => {
    const losesSpot =
      (rsvp === 'going' && status !== 'going' && page.capacity > 0) ||
      (status === 'not_going' && (!!tier || waitlistKey !== null));
    if (!losesSpot) return true;
    return confirmAction({
      title: 'Give up your place?',
      message: 'Somebody else may take it at once.',
      action: 'Give it up',
    });
  };
  const choose = async (status: ActiveRsvpStatus) => {
    tappedStatus.current = status;
    if (!userId) afterSignIn.tap();
    if (await confirmChange(status)) void page.answer(status);
  };
  if (!canAnswer) return null;
  return (
    <GlassView style={styles.card}>
      <View style={styles.row}>
        <Text variant="over" style={styles.vibe}>
          Vibe
        </Text>
        <EntryPrice page={page} style={styles.cost} />
      </View>
      <View role="radiogroup" aria-label="Are you going?" style={styles.row}>
        {RSVP_OPTIONS.map(({ status, label, icon }) => (
          <ChoiceTile
            key={status}
            role="radio"
            icon={icon}
            label={label}
            style={THIRD_WIDTH_STYLE}
            selected={rsvp === status}
            solid={!rsvp && status === 'going' && !isSoldOut && !isScanning}
            disabled={status === 'going' && isSoldOut && !isGoing}
            onPress={() => void choose(status)}
          >
            {status === 'going' && <GlitterBurst trigger={page.locked} size={150} />}
          </ChoiceTile>
        ))}
      </View>
      {(isGoing || isSoldOut || isScanning) && (
        <View style={styles.row}>
          {page.hasSecondStep && (isGoing || isSoldOut) && (
            <RsvpOrWaitlistButton page={page} kind="secondary" style={styles.step} />
          )}
          <NextStepButton page={page} style={styles.step} />
        </View>
      )}
      <RsvpVisibility />
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.md, gap: SPACING.md },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  vibe: { flex: 1 },
  cost: { marginRight: 0, alignItems: 'flex-end' },
  step: { flexGrow: 1, minWidth: 150 },
});

import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { askConfirm } from '../../core/confirm';
import { ANSWERS, type Answer } from '../../eventkit/answer/answers';
import { eventStore, type OwnMarks } from '../../eventkit/eventStore';
import { useGuestTap } from '../../eventkit/useGuestTap';
import { SPACING } from '../../theme';
import { ChoiceTile, THIRD } from '../../ui/ChoiceTile';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { GlassView } from '../../ui/glass/GlassView';
import { Text } from '../../ui/Text';
import { Cost } from '../rsvp/Cost';
import { NamedToHost } from '../rsvp/NamedToHost';
import { NextStep, RsvpStep } from '../rsvp/NextStep';
import type { OfPage } from '../useEventPage';

/** Beside the poster: what it costs, and whether the viewer is coming. */
export function AnswerCard({ page }: OfPage) {
  const { userId, standing, isSoldOut, isScanning, canAnswer } = page;
  const tapped = useRef<Answer | null>(null);
  const guest = useGuestTap(userId, async (isAtTap) => {
    const status = tapped.current;
    if (!isAtTap || !status) return;
    // They may have a place already, in a house that is full for everybody else.
    await page.refresh();
    if (canAnswer && (await mayChoose(status, eventStore.marks(page.event.id)))) void page.answer(status);
  });
  const isGoing = standing.answer === 'going';
  const answer = page.held ?? standing.answer;
  /** A place is given up only by who wants that: somebody else may take it at once. */
  const mayChoose = (status: Answer, { answer, tier, line }: OwnMarks = standing) => {
    const isGivenUp =
      (answer === 'going' && status !== 'going' && page.capacity > 0) ||
      (status === 'not_going' && (!!tier || line !== null));
    if (!isGivenUp) return true;
    return askConfirm({
      title: 'Give up your place?',
      message: 'Somebody else may take it at once.',
      action: 'Give it up',
    });
  };
  const choose = async (status: Answer) => {
    tapped.current = status;
    if (!userId) guest.tap();
    if (await mayChoose(status)) void page.answer(status);
  };
  if (!canAnswer) return null;
  return (
    <GlassView style={styles.card}>
      <View style={styles.row}>
        <Text variant="over" style={styles.vibe}>
          Vibe
        </Text>
        <Cost page={page} style={styles.cost} />
      </View>
      <View role="radiogroup" aria-label="Are you going?" style={styles.row}>
        {ANSWERS.map(({ status, label, icon }) => (
          <ChoiceTile
            key={status}
            role="radio"
            icon={icon}
            label={label}
            style={THIRD}
            selected={answer === status}
            solid={!answer && status === 'going' && !isSoldOut && !isScanning}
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
            <RsvpStep page={page} kind="secondary" style={styles.step} />
          )}
          <NextStep page={page} style={styles.step} />
        </View>
      )}
      <NamedToHost />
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

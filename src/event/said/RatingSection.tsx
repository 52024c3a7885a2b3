/*
 * Lets the viewer rate an event with three rows of stars and a review, of which one rounded number
 * and the text are stored. What the form shows is layered: the earlier rating that was read lies
 * at the bottom, a kept draft above it, and what is tapped or typed now on top. submit sends the
 * result; once it is stored, the draft is cleared and a thank-you takes the form's place.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useDraft } from '../../core/hooks/useDraft';
import { useNow } from '../../core/hooks/useMinute';
import { tell } from '../../core/tell';
import { isOver } from '../../data/events/eventHours';
import { EventRatings } from '../../data/events/eventRatings';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { openSignIn } from '../../shell/doors';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { WritingField } from '../../ui/WritingField';
import { StarRow } from './StarRow';
import { ratingOf, STAR_ROWS, type Stars } from './stars';

interface Props {
  event: Event;
  userId: string | null;
  /** For where a guest comes back to after signing in. */
  onAuthRequired?: () => void;
  /** Opened by its button: it stands open. */
  isAsked?: boolean;
}

const MOST = 300;
const ASKS = 'Tell the organiser what you thought...';

/** Stars and a word for the organiser; it stands open once the event is over. */
export default function RatingSection({ event, userId, onAuthRequired = openSignIn, isAsked }: Props) {
  const roles = useRoles();
  // What was given before stands there again, as the one number that is stored.
  const {
    state,
    value: given,
    reload,
  } = useRead(`${event.id} ${userId}`, async () => (userId ? EventRatings.read(event.id, userId) : null));
  // Holds only what was changed here. A missing key means untouched, so the stored value can show
  // through whenever its read arrives.
  const [typed, setTyped] = useState<Partial<Stars> & { review?: string }>({});
  // Guests get no draft. now is spread last, so what was tapped before the draft came back isn't
  // overwritten by it.
  const { clearDraft } = useDraft(
    userId && `draft:rating:${event.id}:${userId}`,
    () => typed,
    (kept) => setTyped((now) => ({ ...kept, ...now })),
  );
  // The default steps in only for undefined: a review that was emptied on purpose stays empty
  // instead of turning back into the given one.
  const { review = given?.review ?? '', ...tapped } = typed;
  // The stored number can't be split up again, so it stands under overall, and the others start at
  // 0, which ratingOf leaves out. A stored 4 with atmosphere tapped to 2 gives (4 + 2) / 2 = 3.
  const stars: Stars = { overall: given?.rating ?? 0, atmosphere: 0, organisation: 0, ...tapped };
  // Nothing leads back from 'submitted' while the section stays mounted; only a submit that wasn't
  // stored returns to 'form'.
  const [step, setStep] = useState<'form' | 'submitting' | 'submitted'>('form');

  const hasEnded = useNow((now) => isOver(event, now));

  const submit = async () => {
    if (!userId) return onAuthRequired();
    // Also keeps ratingOf from dividing by zero: from here on at least one value is above 0.
    if (!stars.overall) return tell('Give an overall rating first!', 'info');
    setStep('submitting');
    // Stars of 5, 4 and 0 are sent as 5, since the mean 4.5 is rounded up. A review of nothing but
    // blanks goes out as null.
    const { isStored, reason } = await EventRatings.submit(
      event.id,
      userId,
      ratingOf(stars),
      review.trim() || null,
    );
    // typed isn't touched, so after a failure the form still holds everything for another try.
    setStep(isStored ? 'submitted' : 'form');
    if (isStored) clearDraft();
    if (isStored) tell('Yolv rated! Thanks for the feedback 🌟', 'success');
    else tell(reason ?? 'Failed to submit rating.', 'error');
  };

  // The button is disabled during the read, as an earlier rating isn't in the form until then. The
  // end of the event alone makes the section count as used, but not when that read failed.
  return (
    <Section
      title="Rate this Yolv"
      icon="star"
      invitation={ASKS}
      isUsed={step !== 'form' || stars.overall > 0 || (hasEnded && state !== 'error')}
      state={state}
      onRetry={reload}
      isAsked={isAsked}
    >
      {step === 'submitted' ? (
        <View role="status" style={[styles.thanks, { backgroundColor: roles.fill }]}>
          <Text style={styles.star}>🌟</Text>
          <Text variant="row">Rating submitted!</Text>
          <Text variant="caption">Your feedback helps the organiser.</Text>
        </View>
      ) : (
        <>
          {STAR_ROWS.map(({ key, label }) => (
            <StarRow
              key={key}
              label={label}
              value={stars[key]}
              color={roles.primaryInk}
              onChange={(value) => setTyped((now) => ({ ...now, [key]: value }))}
            />
          ))}
          <View style={styles.last}>
            <WritingField
              label="Review"
              placeholder={ASKS}
              maxLength={MOST}
              value={review}
              onChangeText={(text) => setTyped((now) => ({ ...now, review: text }))}
            />
            <Button
              kind={!stars.overall ? 'secondary' : hasEnded ? 'primary' : 'soft'}
              label="Submit Feedback"
              wide
              busy={step === 'submitting'}
              disabled={state === 'loading'}
              onPress={() => void submit()}
            />
          </View>
        </>
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  last: { gap: SPACING.sm, marginTop: SPACING.xs },
  thanks: { borderRadius: 18, padding: SPACING.lg, alignItems: 'center', gap: SPACING.xs },
  star: { fontSize: 34, lineHeight: 42 },
});

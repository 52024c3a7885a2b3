import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useDraft } from '../../core/hooks/useDraft';
import { useNow } from '../../core/hooks/useMinute';
import { showToast } from '../../core/toast';
import { isOver } from '../../data/events/eventHours';
import { EventRatings } from '../../data/events/eventRatings';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { openSignIn } from '../../shell/screens';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { MessageInput } from '../../ui/MessageInput';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { averageRatingOf, RATING_CRITERIA, type StarsByCriterion } from './ratingCriteria';
import { StarRow } from './StarRow';

interface RatingSectionProps {
  event: Event;
  userId: string | null;
  /** Called instead of `openSignIn`, so that the user returns to the same position after signing in. */
  onAuthRequired?: () => void;
  /** True if opened by a button on the event card. The section is then always expanded. */
  isAsked?: boolean;
}

const MAX_REVIEW_LENGTH = 300;
const REVIEW_PLACEHOLDER = 'Tell the organiser what you thought...';

/** Lets people rate an event and leave a comment for the organiser. Expanded after the event. */
export default function RatingSection({
  event,
  userId,
  onAuthRequired = openSignIn,
  isAsked,
}: RatingSectionProps) {
  const colors = useColors();
  // The backend stores only the average, so a saved rating is shown as the overall stars.
  const {
    state,
    value: savedRating,
    reload,
  } = useRead(`${event.id} ${userId}`, async () => (userId ? EventRatings.read(event.id, userId) : null));
  const [edits, setEdits] = useState<Partial<StarsByCriterion> & { review?: string }>({});
  const { clearDraft } = useDraft(
    userId && `draft:rating:${event.id}:${userId}`,
    () => edits,
    (draft) => setEdits((now) => ({ ...draft, ...now })),
  );
  const { review = savedRating?.review ?? '', ...otherEdits } = edits;
  const stars: StarsByCriterion = {
    overall: savedRating?.rating ?? 0,
    atmosphere: 0,
    organisation: 0,
    ...otherEdits,
  };
  const [step, setStep] = useState<'form' | 'submitting' | 'submitted'>('form');

  const hasEnded = useNow((now) => isOver(event, now));

  const submit = async () => {
    if (!userId) return onAuthRequired();
    if (!stars.overall) return showToast('Give an overall rating first!', 'info');
    setStep('submitting');
    const { isStored, reason } = await EventRatings.submit(
      event.id,
      userId,
      averageRatingOf(stars),
      review.trim() || null,
    );
    setStep(isStored ? 'submitted' : 'form');
    if (isStored) clearDraft();
    if (isStored) showToast('Yolv rated! Thanks for the feedback 🌟', 'success');
    else showToast(reason ?? 'Failed to submit rating.', 'error');
  };

  return (
    <Section
      title="Rate this Yolv"
      icon="star"
      invitation={REVIEW_PLACEHOLDER}
      isUsed={step !== 'form' || stars.overall > 0 || (hasEnded && state !== 'error')}
      state={state}
      onRetry={reload}
      isLinked={isAsked}
    >
      {step === 'submitted' ? (
        <View role="status" style={[styles.thanks, { backgroundColor: colors.fill }]}>
          <Text style={styles.star}>🌟</Text>
          <Text variant="row">Rating submitted!</Text>
          <Text variant="caption">Your feedback helps the organiser.</Text>
        </View>
      ) : (
        <>
          {RATING_CRITERIA.map(({ key, label }) => (
            <StarRow
              key={key}
              label={label}
              value={stars[key]}
              color={colors.primaryInk}
              onChange={(value) => setEdits((now) => ({ ...now, [key]: value }))}
            />
          ))}
          <View style={styles.last}>
            <MessageInput
              label="Review"
              placeholder={REVIEW_PLACEHOLDER}
              maxLength={MAX_REVIEW_LENGTH}
              value={review}
              onChangeText={(text) => setEdits((now) => ({ ...now, review: text }))}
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

/*
 * Collects a star rating and a comment for a finished booking and stores them as a review.
 * `ReviewModal` mounts the form only while there is a booking, and the form keeps rating, text and
 * error in its own state. Submitting validates, stores, then reports and closes; a failed attempt
 * keeps the sheet open with the input intact.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useFormProblem } from '../../core/hooks/useFormProblem';
import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import type { ServiceBooking } from '../../data/economy/escrowService';
import { submitReview } from '../../data/economy/reviews';
import { MessageBox } from '../../shell/session/MessageBox';
import { GOLD, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { StarPicker } from '../../ui/Stars';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';

interface Props {
  /** The finished booking; null hides the sheet. */
  booking: ServiceBooking | null;
  onClose: () => void;
  /** Called after the review is stored; the sheet closes next. */
  onReviewSubmitted?: () => void;
}

/** Asks the client for a review. The key resets the form for each booking. */
export const ReviewModal = ({ booking, ...rest }: Props) =>
  booking && <ReviewForm key={booking.id} booking={booking} {...rest} />;

function ReviewForm({ booking, onClose, onReviewSubmitted }: Props & { booking: ServiceBooking }) {
  const colors = useColors();
  // Starts at five stars, so a client who never touches the picker submits a 5.
  const [rating, setRating] = useState(5);
  // Holds the raw text. Even a single space stops the backdrop from closing the sheet and marks it
  // as unsaved, although `submit` rejects a comment of spaces only.
  const [comment, setComment] = useState('');
  const [error, setError] = useFormProblem<string>('');
  const [isSubmitting, startSubmitting, endSubmitting] = useBusy();

  async function submit() {
    // The button checks the length of the untrimmed text, and trimming can only shorten it.
    const text = comment.trim();
    if (!text) return setError('Please add a short comment about the service.');
    // Comes after the empty check, so a rejected comment never leaves the form busy. Each start
    // that succeeds is paired with `endSubmitting` before the result is looked at.
    if (!startSubmitting()) return;
    setError('');
    const isStored = await submitReview(booking, rating, text);
    endSubmitting();
    if (!isStored) return setError('Could not submit review');
    onReviewSubmitted?.();
    onClose();
  }

  return (
    <Sheet
      title="RATE SERVICE"
      onClose={onClose}
      closeOnBackdrop={!comment}
      isUnsaved={!!comment && !isSubmitting}
      footer={
        <>
          <MessageBox error={error} />
          <Button
            label="SUBMIT REVIEW"
            busy={isSubmitting}
            disabled={!!excessLengthText(comment, MAX_LENGTHS['service_reviews.comment'])}
            onPress={() => void submit()}
          />
        </>
      }
    >
      <View style={styles.form}>
        <Text color="muted">
          {/* A provider who blocked the client has no name here, but can still be reviewed. */}
          How was your experience with {booking.provider ? `@${booking.provider.username}` : 'them'}?
        </Text>
        <View style={styles.stars}>
          <StarPicker label="Rating" value={rating} onChange={setRating} color={colors.ink(GOLD)} />
        </View>
        <TextField
          label="Feedback"
          multiline
          placeholder="Tell them how it went..."
          characterLimit={MAX_LENGTHS['service_reviews.comment']}
          value={comment}
          onChangeText={setComment}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  stars: { alignItems: 'center' },
});

/*
 * Lets a user rate a player from 0 to 10, or change an earlier rating, with an optional note. Both
 * inputs live in local state until `submit` checks them and writes them through
 * `TalentEngine.ratePlayer`. Each outcome is reported in a toast, and a successful save also calls
 * `onRated`, with which the profile sheet closes the panel and reloads the card.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { TalentEngine } from '../../data/sport/talentEngine';
import { openSignIn } from '../../shell/screens';
import { RADIUS, ROW_GAP, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { parseRating } from './parseRating';

interface RatePlayerPanelProps {
  playerId: string;
  /**
   * Null for a guest: the panel still opens, and sign-in is asked for on submitting.
   */
  userId: string | null;
  noun: string;
  /**
   * Previous rating by this user, to be edited. A rating without a note means that the player removed it
   * permanently.
   */
  previousRating?: { rating: number; note: string | null } | null;
  onRated: () => void;
}

export function RatePlayerPanel({ playerId, userId, noun, previousRating, onRated }: RatePlayerPanelProps) {
  const colors = useColors();
  // The initial value is taken once, on mount. The state is text and not a number, so that
  // unfinished input such as "8." isn't rewritten while typing.
  const [ratingText, setRatingText] = useState(previousRating ? String(previousRating.rating) : '');
  // Both a missing rating and a removed note start as an empty string. After a removal the field
  // is hidden, so that empty string is what gets sent with a changed rating.
  const [note, setNote] = useState(previousRating?.note ?? '');
  const [isBusy, startWork, endWork] = useBusy();

  const submit = async () => {
    const rating = parseRating(ratingText);
    // Guests are stopped before the range check and before `startWork`, so the button doesn't
    // become busy for them.
    if (!userId) return void openSignIn('Sign in to rate');
    if (rating === null) return showToast('Rating must be 0–10', 'error');
    // Nothing is written unless `startWork` agrees. Submitting is possible from the button and
    // from the keyboard in the note field, and both come through here.
    if (!startWork()) return;
    const isSaved = await TalentEngine.ratePlayer({ playerId, raterId: userId, rating, note });
    endWork();
    // The panel stays open with its contents, because `onRated` isn't called.
    if (!isSaved) return showToast('Could not save rating', 'error');
    showToast('Rating saved', 'success');
    onRated();
  };

  return (
    <View style={[styles.panel, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <Text variant="row" role="heading">{`Rate this ${noun.toLowerCase()} (0–10)`}</Text>
      <View style={styles.fields}>
        <TextField
          autoFocus
          hideLabel
          label="Rating, 0 to 10"
          placeholder="8.5"
          keyboardType="decimal-pad"
          maxLength={4}
          value={ratingText}
          onChangeText={(text) => setRatingText(text.replace(/[^\d.,]/g, ''))}
          style={styles.rating}
        />
        {previousRating?.note === null ? (
          <Text variant="caption" style={styles.note}>
            Your note was taken off this card. The rating counts.
          </Text>
        ) : (
          <TextField
            hideLabel
            label="Note"
            placeholder="Note (optional)"
            characterLimit={280}
            value={note}
            onChangeText={setNote}
            onSubmitEditing={() => void submit()}
            style={styles.note}
          />
        )}
      </View>
      <Button label="Submit rating" busy={isBusy} onPress={() => void submit()} />
    </View>
  );
}

/**
 * The rating has a fixed width and the note takes the rest of the row; `minWidth: 0` lets it
 * shrink below the width of its content.
 */
const styles = StyleSheet.create({
  panel: { gap: ROW_GAP, padding: ROW_GAP, borderWidth: 1, borderRadius: RADIUS.glass },
  fields: { flexDirection: 'row', gap: 8 },
  rating: { width: 84 },
  note: { flex: 1, minWidth: 0 },
});

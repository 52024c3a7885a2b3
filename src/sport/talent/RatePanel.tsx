/*
 * Form for giving a player a rating from 0 to 10 with an optional note. The fields are kept as
 * local text, and `submit` turns the rating into a number, asks guests to sign in and saves
 * through `TalentEngine`. `onRated` is called after a successful save, so the parent decides what
 * happens to the form then.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { TalentEngine } from '../../data/sport/talentEngine';
import { openSignIn } from '../../shell/doors';
import { RADIUS, ROW_GAP, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { readRating } from './readRating';

interface RatePanelProps {
  playerId: string;
  /**
   * Null for a guest, who can fill in the form but is sent to sign-in on submitting.
   */
  userId: string | null;
  noun: string;
  /** What this person said before: it is changed, and not wiped out. Without a note it was taken off the card, for good. */
  before?: { rating: number; note: string | null } | null;
  onRated: () => void;
}

export function RatePanel({ playerId, userId, noun, before, onRated }: RatePanelProps) {
  const roles = useRoles();
  // Kept as text so that a half-typed "7," stays in the field; `readRating` makes "7,5" into 7.5
  // on submit. `before` is read on mount, and a later change of it doesn't alter the fields.
  const [typed, setTyped] = useState(before ? String(before.rating) : '');
  const [note, setNote] = useState(before?.note ?? '');
  const [isBusy, startWork, endWork] = useBusy();

  const submit = async () => {
    const rating = readRating(typed);
    // Comes before the range check, so a guest with an empty field is asked to sign in and sees no
    // rating error.
    if (!userId) return void openSignIn('Sign in to rate');
    if (rating === null) return tell('Rating must be 0–10', 'error');
    if (!startWork()) return;
    const isSaved = await TalentEngine.ratePlayer({ playerId, raterId: userId, rating, note });
    endWork();
    // Returns without `onRated`, so the typed rating and note stay for another try.
    if (!isSaved) return tell('Could not save rating', 'error');
    tell('Rating saved', 'success');
    onRated();
  };

  // The comparison with null is strict: without an earlier rating `before?.note` is undefined and
  // the note field is shown, and only null replaces it with the caption. The rating field drops
  // all but digits, dots and commas, so a pasted "8.5/10" becomes "8.510" before any length limit.
  return (
    <View style={[styles.panel, { backgroundColor: roles.surface, borderColor: roles.edge }]}>
      <Text variant="row" role="heading">{`Rate this ${noun.toLowerCase()} (0–10)`}</Text>
      <View style={styles.fields}>
        <TextField
          autoFocus
          hideLabel
          label="Rating, 0 to 10"
          placeholder="8.5"
          keyboardType="decimal-pad"
          maxLength={4}
          value={typed}
          onChangeText={(text) => setTyped(text.replace(/[^\d.,]/g, ''))}
          style={styles.rating}
        />
        {before?.note === null ? (
          <Text variant="caption" style={styles.note}>
            Your note was taken off this card. The rating counts.
          </Text>
        ) : (
          <TextField
            hideLabel
            label="Note"
            placeholder="Note (optional)"
            most={280}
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

const styles = StyleSheet.create({
  panel: { gap: ROW_GAP, padding: ROW_GAP, borderWidth: 1, borderRadius: RADIUS.glass },
  fields: { flexDirection: 'row', gap: 8 },
  rating: { width: 84 },
  note: { flex: 1, minWidth: 0 },
});

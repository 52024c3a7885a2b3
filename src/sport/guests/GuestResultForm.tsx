import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changedFields } from '../../core/changedFields';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { TextField } from '../../ui/TextField';
import { parseRating } from '../talent/parseRating';
import type { EditableEventGuest, GuestResult } from './usePerformerEditor';

interface GuestResultFormProps {
  guest: EditableEventGuest;
  onSave: (changes: Partial<GuestResult>) => Promise<void>;
}

/**
 * Form for a guest's results. It stays open until they are stored, and sends only edited fields, since
 * another device may have changed the rest.
 */
export function GuestResultForm({ guest, onSave }: GuestResultFormProps) {
  const [{ rating: initialRating, placement: initialPlacement, award: initialAward }] = useState(guest);
  const [rating, setRating] = useState(String(initialRating ?? ''));
  const [placement, setPlacement] = useState(String(initialPlacement ?? ''));
  const [award, setAward] = useState(initialAward ?? '');
  const [isBusy, startWork, endWork] = useBusy();

  const save = async () => {
    const value = parseRating(rating);
    if (rating.trim() && value === null) return showToast('Rating must be 0–10', 'error');
    if (!startWork()) return;
    const marks: GuestResult = {
      rating: value,
      placement: Number(placement) || null,
      award: award.trim() || null,
    };
    await onSave(
      changedFields(marks, { rating: initialRating, placement: initialPlacement, award: initialAward }),
    );
    endWork();
  };

  return (
    <View style={styles.line}>
      <TextField
        label="RATING /10"
        placeholder="8.5"
        keyboardType="decimal-pad"
        maxLength={4}
        value={rating}
        onChangeText={(text) => setRating(text.replace(/[^\d.,]/g, ''))}
        style={styles.figure}
      />
      <TextField
        label="PLACEMENT"
        placeholder="1"
        keyboardType="number-pad"
        maxLength={4}
        value={placement}
        onChangeText={(text) => setPlacement(text.replace(/\D/g, ''))}
        style={styles.placement}
      />
      <TextField
        label="AWARD"
        placeholder="MVP · Best Set · 1st Place"
        maxLength={200}
        value={award}
        onChangeText={setAward}
        onSubmitEditing={() => void save()}
        style={styles.award}
      />
      <Button kind="soft" label="Save" busy={isBusy} onPress={() => void save()} style={styles.save} />
    </View>
  );
}

const styles = StyleSheet.create({
  // On narrow phones the button wraps, so that the award stays readable while typing.
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-end',
    gap: SPACING.sm,
    paddingBottom: SPACING.md,
  },
  figure: { width: 80 },
  placement: { width: 92 },
  award: { flexGrow: 1000, flexShrink: 1, flexBasis: 88, minWidth: 0 },
  save: { flexGrow: 1, minHeight: 48, paddingHorizontal: 14 },
});

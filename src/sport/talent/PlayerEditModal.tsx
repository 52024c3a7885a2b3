/*
 * Edits a copy of the player's fields and sends only what differs from the values at opening.
 * Every input, picture and category included, goes through one setter that keeps a ref and the
 * state in step: the state draws the form, the ref is what gets saved. Saving runs in a fixed
 * order: check the input, mark as busy, wait for uploads, compare, send, and close only on
 * success.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changedFields } from '../../core/changedFields';
import { useBusy } from '../../core/hooks/useBusy';
import { isEqual } from '../../core/isEqual';
import { excessLengthText } from '../../core/text/limits';
import { instantAt, localDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { TALENT_OPTIONS } from '../../data/sport/talentConfig';
import { TalentEngine } from '../../data/sport/talentEngine';
import { GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField, type TextFieldProps } from '../../ui/TextField';
import { PictureUploadField } from '../PictureUploadField';
import { useFormUploads } from '../useFormUploads';
import type { CardPlayer } from './usePlayerCard';

interface PlayerEditModalProps {
  player: CardPlayer;
  /**
   * Comes apart from the player; null opens the field empty.
   */
  birthDate: string | null;
  onSaved?: () => void;
  onClose: () => void;
}

type Field =
  'full_name' | 'known_as' | 'headline' | 'primary_position' | 'date_of_birth' | 'nationality' | 'region';

/**
 * Listed in the order shown. Each key names both the form value and the field sent to
 * updateTalent, so the two can't be renamed separately.
 */
const PLAYER_FIELDS: readonly (Pick<TextFieldProps, 'label' | 'placeholder' | 'hint' | 'keyboardType'> & {
  key: Field;
})[] = [
  { key: 'full_name', label: 'FULL NAME', placeholder: 'Thandi Mabaso' },
  { key: 'known_as', label: 'KNOWN AS', placeholder: 'Thandi M' },
  { key: 'headline', label: 'HEADLINE', placeholder: 'Striker · Afro-house DJ · Stand-up' },
  { key: 'primary_position', label: 'POSITION / ROLE', placeholder: 'Striker · Winger · DJ · Comedian' },
  {
    key: 'date_of_birth',
    label: 'DATE OF BIRTH',
    placeholder: '2004-06-15',
    hint: 'YYYY-MM-DD — used for age-based scouting',
    keyboardType: 'numbers-and-punctuation',
  },
  { key: 'nationality', label: 'NATIONALITY', placeholder: 'ZA · Nigeria · Brazil' },
  {
    key: 'region',
    label: 'REGION / CITY',
    placeholder: 'Gauteng · Cape Town',
    hint: 'Used for local talent search',
  },
];
/** Maximum length in the database. */
const MAX_TEXT_LENGTH = 200;

/** Returns whether the text is a valid date that isn't in the future. */
const isValidBirthDate = (text: string) => text.length === 10 && !!instantAt(text) && text <= localDay();

/** Form for a player's card, for its owner or, before it is claimed, its creator. */
export function PlayerEditModal({ player, birthDate, onSaved, onClose }: PlayerEditModalProps) {
  // Taken once, on the first render, so a player prop that changes later neither resets the input
  // nor moves the baseline for comparing. Null becomes an empty string for the text fields; an
  // untouched one equals its start and isn't sent.
  const [start] = useState(() => ({
    category: player.category,
    photo_url: player.photo_url,
    full_name: player.full_name,
    known_as: player.known_as ?? '',
    headline: player.headline ?? '',
    primary_position: player.primary_position ?? '',
    date_of_birth: birthDate ?? '',
    nationality: player.nationality ?? '',
    region: player.region ?? '',
  }));
  const [form, setForm] = useState(start);
  // "Save" waits for uploads, after which the values of its render are outdated.
  const latestFields = useRef(start);
  // Merges into the ref, not into the rendered form. An upload that ends after more typing
  // therefore adds its photo_url without bringing back older text.
  const set = (changes: Partial<typeof start>) => {
    latestFields.current = { ...latestFields.current, ...changes };
    setForm(latestFields.current);
  };
  const uploads = useFormUploads();
  const [isSaving, startSaving, endSaving] = useBusy();
  // Covers the text fields only; one that is too long disables "Save".
  const isTooLong = PLAYER_FIELDS.some(({ key }) => excessLengthText(form[key], MAX_TEXT_LENGTH));

  const save = async () => {
    const full_name = form.full_name.trim();
    const date_of_birth = form.date_of_birth.trim();
    if (!full_name) return showToast('Name is required', 'error');
    // The date may stay empty. Otherwise "2004-6-15" fails for its length, and a day after today
    // fails the comparison, which works on plain text because YYYY-MM-DD sorts by date.
    if (date_of_birth && !isValidBirthDate(date_of_birth))
      return showToast('Date of birth must be YYYY-MM-DD', 'error');
    // Nothing has been started when this refuses, so there is nothing to end.
    if (!startSaving()) return;
    // Must come before the comparison below, as a finished upload still changes photo_url. If it
    // fails, the busy state is released and the form stays open with nothing sent.
    if (!(await uploads.finish())) return endSaving();
    // Values are trimmed and blank ones become null, which clears the field: emptying the region
    // sends { region: null }, and "ZA " is sent as "ZA".
    const changed = Object.entries(changedFields(latestFields.current, start)).map(([key, text]) => [
      key,
      text?.trim() || null,
    ]);
    const isSaved = await TalentEngine.updateTalent(player.id, Object.fromEntries(changed));
    endSaving();
    // The sheet stays open with the input in place, so the user can try again.
    if (!isSaved) return showToast('Could not save', 'error');
    showToast('Profile saved', 'success');
    onSaved?.();
    onClose();
  };

  // A tap beside the sheet doesn't close it, and input counts as unsaved once it differs from the
  // start, except while it is being saved.
  return (
    <Sheet
      title="Edit Profile"
      closeOnBackdrop={false}
      isUnsaved={!isEqual(form, start) && !isSaving}
      onClose={onClose}
      footer={<Button label="Save" busy={isSaving} disabled={isTooLong} onPress={() => void save()} />}
    >
      <View style={styles.form}>
        <PictureUploadField
          name="Photo"
          label="PHOTO"
          shape="avatar"
          icon="user"
          hint="People recognise you by it"
          url={form.photo_url}
          onChange={(photo_url) => set({ photo_url })}
          uploads={uploads}
        />
        {PLAYER_FIELDS.map(({ key, ...field }) => (
          <TextField
            key={key}
            {...field}
            characterLimit={MAX_TEXT_LENGTH}
            value={form[key]}
            onChangeText={(text) => set({ [key]: text })}
          />
        ))}
        <FieldGroup label="CATEGORY">
          <ChipRow
            label="Category"
            options={TALENT_OPTIONS}
            value={form.category}
            onChange={(category) => set({ category })}
            bleed={SPACING.lg}
          />
        </FieldGroup>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ form: { gap: GUTTER, paddingTop: SPACING.xs } });

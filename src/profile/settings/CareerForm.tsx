/*
 * Edits the three career texts of the user's own profile inside an expandable row. The stored row
 * supplies the starting texts, while local state holds only what was typed since, and that state
 * is also what the draft keeps. Saving sends the difference between the two, and a successful save
 * clears the draft and closes the row.
 */
import { useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { showToast } from '../../core/toast';
import { haptics } from '../../device/haptics';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { ExpandableRow } from '../ExpandableRow';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { useSaveProfile } from '../useSaveProfile';
import { changedTexts } from './changedTexts';

/**
 * Each `column` is the key into the stored row and into the typed changes. `most` feeds both the
 * character counter and the check before saving, and a value above 60 also makes the field
 * multiline, so the title stays on one line.
 */
const CAREER_FIELDS = [
  {
    column: 'career_title',
    label: 'Career title',
    placeholder: 'e.g. Model, DJ, Event Planner…',
    most: 60,
  },
  {
    column: 'career_description',
    label: 'Career description',
    placeholder: 'What do you do? Tell the vibers…',
    most: 300,
  },
  {
    column: 'looks_description',
    label: 'Looks & aura',
    placeholder: 'Style, appearance, or general vibe…',
    most: 300,
  },
] as const;

export function CareerForm() {
  const row = useOwnProfileRow();
  return (
    <ExpandableRow
      icon="award"
      title="Your profession"
      value={row ? row.career_title || 'Not set' : undefined}
    >
      {(close) => <CareerFields onStored={close} />}
    </ExpandableRow>
  );
}

function CareerFields({ onStored }: { onStored: () => void }) {
  const { user } = useAuth();
  const row = useOwnProfileRow();
  // A missing key means that the field is untouched and shows the stored text. An empty string is
  // a real edit: `??` keeps it, so a cleared field stays cleared.
  const [changes, setChanges] = useState<Record<string, string>>({});
  const saveRow = useSaveProfile();
  // The user id is part of the key, so two accounts on one device do not share a draft.
  const { clearDraft } = useDraft(user && `draft:career:${user.id}`, () => changes, setChanges);
  // Counts trimmed text: 60 characters and a trailing space pass for the title, 61 characters do
  // not. Untouched fields count as 0, so a long stored text does not block the button.
  const isTooLong = CAREER_FIELDS.some(
    ({ column, most: maxLength }) => (changes[column]?.trim().length ?? 0) > maxLength,
  );

  const save = async () => {
    // A failed save returns before the draft is cleared, so the typed texts survive and the row
    // stays open.
    if (!(await saveRow.save(changedTexts(changes, row))))
      return showToast('Could not save. Try again.', 'error');
    clearDraft();
    haptics.success();
    showToast('Career profile saved!', 'success');
    onStored();
  };
  return (
    <>
      <Text variant="caption">
        Let others know your vibe and profession to get invited to exclusive Zuzez. Shown on your profile.
      </Text>
      {CAREER_FIELDS.map(({ column, label, placeholder, most: maxLength }) => (
        <TextField
          key={column}
          label={label}
          placeholder={placeholder}
          value={changes[column] ?? row?.[column] ?? ''}
          onChangeText={(text) => setChanges((now) => ({ ...now, [column]: text }))}
          characterLimit={maxLength}
          multiline={maxLength > 60}
        />
      ))}
      <Button
        label="Save Career Profile"
        busy={saveRow.busy}
        disabled={!row || isTooLong}
        wide
        onPress={save}
      />
    </>
  );
}

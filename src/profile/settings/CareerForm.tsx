import { useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { tell } from '../../core/tell';
import { haptics } from '../../device/haptics';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useOwnRow } from '../page/useOwnRow';
import { Unfolding } from '../Unfolding';
import { useSaveRow } from '../useSaveRow';
import { changedTexts } from './changed';

const FIELDS = [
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
  const row = useOwnRow();
  return (
    <Unfolding icon="award" title="Your profession" value={row ? row.career_title || 'Not set' : undefined}>
      {(close) => <Form onStored={close} />}
    </Unfolding>
  );
}

function Form({ onStored }: { onStored: () => void }) {
  const { user } = useAuth();
  const row = useOwnRow();
  const [typed, setTyped] = useState<Record<string, string>>({});
  const saveRow = useSaveRow();
  const { clearDraft } = useDraft(user && `draft:career:${user.id}`, () => typed, setTyped);
  const isTooLong = FIELDS.some(({ column, most }) => (typed[column]?.trim().length ?? 0) > most);

  const save = async () => {
    if (!(await saveRow.save(changedTexts(typed, row)))) return tell('Could not save. Try again.', 'error');
    clearDraft();
    haptics.success();
    tell('Career profile saved!', 'success');
    onStored();
  };
  return (
    <>
      <Text variant="caption">
        Let others know your vibe and profession to get invited to exclusive Zuzez. Shown on your profile.
      </Text>
      {FIELDS.map(({ column, label, placeholder, most }) => (
        <TextField
          key={column}
          label={label}
          placeholder={placeholder}
          value={typed[column] ?? row?.[column] ?? ''}
          onChangeText={(text) => setTyped((now) => ({ ...now, [column]: text }))}
          most={most}
          multiline={most > 60}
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

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { readTaggable } from '../../data/reels/newReel';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Group } from '../../ui/form/Group';
import { InlineError } from '../../ui/InlineError';
import { TextField } from '../../ui/TextField';
import { FILTERS, MOST, type ReelForm } from './form';
import { QuickTags } from './QuickTags';

const NONE = 'none';

interface ReelFieldsProps {
  form: ReelForm;
  set: (changes: Partial<ReelForm>) => void;
}

/** How it looks, what is said of it, and where it was. */
export function ReelFields({ form, set }: ReelFieldsProps) {
  const userId = useAuth().user?.id ?? '';
  const { value: events, state, reload } = useRead(userId, () => readTaggable(userId));
  const [isWritten, setWritten] = useState(false);
  return (
    <>
      <Group label="Color filter preset">
        <ChipRow
          label="Color filter preset"
          options={FILTERS.map(({ id, short, tint }) => ({
            key: id as string,
            label: short,
            // Over a picture it is a veil, here a colour.
            ...(tint ? { swatch: tint.replace(/[\d.]+\)$/, '1)') } : { icon: 'circle' }),
          }))}
          bleed={SPACING.lg}
          value={form.filter}
          onChange={(filter) => set({ filter })}
        />
      </Group>
      <View style={styles.caption}>
        <TextField
          multiline
          counter
          label="Caption"
          placeholder="Write a caption… describe the vibe 🔥"
          most={MOST.caption}
          value={form.caption}
          onChangeText={(caption) => set({ caption })}
          onFocus={() => setWritten(true)}
        />
        {isWritten && <QuickTags caption={form.caption} onChange={(caption) => set({ caption })} />}
      </View>
      {state === 'error' && <InlineError title="Your events could not be loaded" onRetry={reload} />}
      {!!events?.length && (
        <Group label="Tag an event (optional)">
          <ChipRow
            label="Tag an event"
            options={[
              { key: NONE, label: 'None' },
              ...events.map(({ id, title }) => ({ key: id, label: title ?? 'Untitled', icon: 'calendar' })),
            ]}
            bleed={SPACING.lg}
            value={form.event?.id ?? NONE}
            onChange={(id) => set({ event: events.find((event) => event.id === id) ?? null })}
          />
        </Group>
      )}
    </>
  );
}

const styles = StyleSheet.create({ caption: { gap: SPACING.sm } });

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { readTaggableEvents } from '../../data/reels/newReel';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { InlineError } from '../../ui/InlineError';
import { TextField } from '../../ui/TextField';
import { QuickTags } from './QuickTags';
import { FILTER_OPTIONS, REEL_TEXT_LENGTHS, type ReelForm } from './reelForm';

const NO_EVENT = 'none';

interface ReelFieldsProps {
  form: ReelForm;
  set: (changes: Partial<ReelForm>) => void;
}

/** Filter, caption, sound and event of the reel. */
export function ReelFields({ form, set }: ReelFieldsProps) {
  const userId = useAuth().user?.id ?? '';
  const { value: events, state, reload } = useRead(userId, () => readTaggableEvents(userId));
  const [isWritten, setWritten] = useState(false);
  return (
    <>
      <FieldGroup label="Color filter preset">
        <ChipRow
          label="Color filter preset"
          options={FILTER_OPTIONS.map(({ id, short, tint }) => ({
            key: id as string,
            label: short,
            // The filter's tint is translucent; the swatch needs the opaque color.
            ...(tint ? { swatch: tint.replace(/[\d.]+\)$/, '1)') } : { icon: 'circle' }),
          }))}
          bleed={SPACING.lg}
          value={form.filter}
          onChange={(filter) => set({ filter })}
        />
      </FieldGroup>
      <View style={styles.caption}>
        <TextField
          multiline
          counter
          label="Caption"
          placeholder="Write a caption… describe the vibe 🔥"
          characterLimit={REEL_TEXT_LENGTHS.caption}
          value={form.caption}
          onChangeText={(caption) => set({ caption })}
          onFocus={() => setWritten(true)}
        />
        {isWritten && <QuickTags caption={form.caption} onChange={(caption) => set({ caption })} />}
      </View>
      {state === 'error' && <InlineError title="Your events could not be loaded" onRetry={reload} />}
      {!!events?.length && (
        <FieldGroup label="Tag an event (optional)">
          <ChipRow
            label="Tag an event"
            options={[
              { key: NO_EVENT, label: 'None' },
              ...events.map(({ id, title }) => ({ key: id, label: title ?? 'Untitled', icon: 'calendar' })),
            ]}
            bleed={SPACING.lg}
            value={form.event?.id ?? NO_EVENT}
            onChange={(id) => set({ event: events.find((event) => event.id === id) ?? null })}
          />
        </FieldGroup>
      )}
    </>
  );
}

const styles = StyleSheet.create({ caption: { gap: SPACING.sm } });

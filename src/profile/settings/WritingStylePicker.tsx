import { useState } from 'react';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { STYLES, stylesForGender, transform } from '../../core/text/writingStyles';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Text } from '../../ui/Text';
import { ExpandableRow } from '../ExpandableRow';
import { useOwnProfileRow } from '../page/useOwnProfileRow';

const SAMPLE_LENGTH = 16;

/** Unicode style in which others see the user's texts. */
export function WritingStylePicker({ gender }: { gender: string }) {
  const { updateProfile } = useAuth();
  const row = useOwnProfileRow();
  const change = useOptimisticWrite();
  const [pendingStyle, setPendingStyle] = useState<string | null>(null);
  const style = pendingStyle ?? row?.writing_style ?? 'normal';
  const name = (row?.username || row?.display_name || '').trim();
  const sample = Array.from(name).slice(0, SAMPLE_LENGTH).join('') || 'Dav Orozo';

  const styles = stylesForGender(gender.replace('_', ' '));

  const choose = (writing_style: string) =>
    change({
      apply: () => setPendingStyle(writing_style),
      write: () => updateProfile({ writing_style }),
      undo: () => setPendingStyle(null),
      message: 'Could not save your writing style. Try again.',
    });
  return (
    <ExpandableRow icon="edit-3" title="Writing Style" value={STYLES[style]?.label ?? STYLES.normal.label}>
      <Text variant="caption">
        Your signature font. Each aura has its own set — tap to make it yours. {styles.length} in this aura.
      </Text>
      <Text variant="title" color="primaryInk" accessibilityRole="text" numberOfLines={1} center>
        {transform(sample, style)}
      </Text>
      <ChipRow
        label="Writing Style"
        // "Normal" is always offered, whatever styles the aura has.
        options={[{ key: 'normal', label: STYLES.normal.label }, ...styles].map(({ key, label }) => ({
          key,
          label: `${transform('Aa', key)} ${label}`,
        }))}
        value={style}
        onChange={choose}
        bleed={GUTTER}
      />
    </ExpandableRow>
  );
}

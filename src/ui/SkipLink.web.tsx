import { type RefObject, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { SPACING } from '../theme';
import { Button } from './Button';

/** A button that moves the focus past a long list. Visible only with keyboard focus. */
export function SkipLink({ label, to }: { label: string; to: RefObject<ViewInstance | null> }) {
  const [isFocused, setFocused] = useState(false);
  const skip = () => {
    const target = to.current as unknown as HTMLElement | null;
    target?.querySelector<HTMLElement>('button, [tabindex="0"]')?.focus();
  };
  return (
    <View
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[styles.place, !isFocused && styles.unseen]}
    >
      <Button kind="small" label={label} onPress={skip} style={styles.button} />
    </View>
  );
}

const styles = StyleSheet.create({
  // Overlays the first row, so that showing the link doesn't shift the layout.
  place: { height: 0, zIndex: 1 },
  button: { position: 'absolute', top: SPACING.sm, left: SPACING.md },
  unseen: { opacity: 0, pointerEvents: 'none' },
});

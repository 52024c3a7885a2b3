import { StyleSheet } from 'react-native';
import { Button } from './Button';

interface SeeMoreButtonProps {
  /** How many are folded away. */
  hiddenCount: number;
  isOpen: boolean;
  onToggle: () => void;
  /** In place of "See More" and "See Less". */
  labels?: [more: string, less: string];
}

/** Unfolds the rest of a list. */
export function SeeMoreButton({ hiddenCount, isOpen, onToggle, labels }: SeeMoreButtonProps) {
  if (hiddenCount <= 0) return null;
  const [expandLabel, collapseLabel] = labels ?? [`See More (${hiddenCount} more)`, 'See Less'];
  return (
    <Button
      kind="ghost"
      iconAt="end"
      icon={isOpen ? 'chevron-up' : 'chevron-down'}
      label={isOpen ? collapseLabel : expandLabel}
      onPress={onToggle}
      style={styles.button}
    />
  );
}

const styles = StyleSheet.create({ button: { alignSelf: 'center' } });

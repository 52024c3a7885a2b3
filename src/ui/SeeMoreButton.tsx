import { StyleSheet } from 'react-native';
import { Button } from './Button';

interface SeeMoreButtonProps {
  /** Number of hidden rows. */
  hiddenCount: number;
  isOpen: boolean;
  onToggle: () => void;
  /** Replaces "See More" and "See Less". */
  labels?: [more: string, less: string];
}

/** Expands and collapses the rest of a list. */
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

/*
 * Button that folds or unfolds a list, whose state the parent keeps.
 */
import { StyleSheet } from 'react-native';
import { Button } from '../../ui/Button';

interface Props {
  /** How many are folded away. */
  more: number;
  isOpen: boolean;
  onToggle: () => void;
}

export function SeeMore({ more, isOpen, onToggle }: Props) {
  // The count must stay the same while the list is open: with 0 the button would vanish and the
  // list couldn't be folded again.
  if (more <= 0) return null;
  return (
    <Button
      kind="ghost"
      iconAt="end"
      icon={isOpen ? 'chevron-up' : 'chevron-down'}
      label={isOpen ? 'See Less' : `See More (${more} more)`}
      onPress={onToggle}
      style={styles.button}
    />
  );
}

const styles = StyleSheet.create({ button: { alignSelf: 'center' } });

import { StyleSheet } from 'react-native';
import { Button } from './Button';

interface Props {
  /** How many are folded away. */
  more: number;
  isOpen: boolean;
  onToggle: () => void;
  /** In place of "See More" and "See Less". */
  words?: [more: string, less: string];
}

/** Unfolds the rest of a list. */
export function SeeMore({ more, isOpen, onToggle, words }: Props) {
  if (more <= 0) return null;
  const [open, close] = words ?? [`See More (${more} more)`, 'See Less'];
  return (
    <Button
      kind="ghost"
      iconAt="end"
      icon={isOpen ? 'chevron-up' : 'chevron-down'}
      label={isOpen ? close : open}
      onPress={onToggle}
      style={styles.button}
    />
  );
}

const styles = StyleSheet.create({ button: { alignSelf: 'center' } });

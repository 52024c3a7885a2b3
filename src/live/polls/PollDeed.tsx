/*
 * Shows a delete button that names the question in its label, so that the buttons of several polls
 * can be told apart; the deletion itself is left to the caller.
 */
import { StyleSheet } from 'react-native';
import { useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';

/** At the end of a poll's head, for those who may. */
export function DeletePoll({ question, onPress }: { question: string; onPress: () => void }) {
  const roles = useRoles();
  return (
    <IconButton
      kind="plain"
      icon="trash-2"
      iconSize={18}
      label={`Delete poll ${question}`}
      color={roles.ink(roles.danger)}
      onPress={onPress}
      style={styles.remove}
    />
  );
}

/**
 * Negative margins keep the button from stretching the head.
 */
const styles = StyleSheet.create({ remove: { marginVertical: -8, marginRight: -12 } });

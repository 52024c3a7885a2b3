import { StyleSheet, View } from 'react-native';
import { openDoor, openSignIn } from '../shell/doors';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

interface HiddenByAgeProps {
  count?: number;
  /** Names nearby ones, after the first card; otherwise the row stands at the list's end. */
  soon?: string | null;
  isGuest: boolean;
}

const ADULT = 18;

/** Without a birthday, a new account would not see them either. */
const askGuest = () => openSignIn('To see events with an age limit.', ADULT);

/** Events that the feed hides because the viewer gave no birthday, and the way to see them. */
export default function HiddenByAge({ count, soon, isGuest }: HiddenByAgeProps) {
  const roles = useRoles();
  const events = count === 1 ? '1 event with an age limit is' : `${count} events with an age limit are`;
  return (
    <View style={[styles.row, { backgroundColor: roles.fill }]}>
      <Icon name="eye-off" size={18} color="muted" />
      <Text variant={soon ? 'label' : 'caption'} style={styles.text}>
        {soon ?? `${events} hidden: ${isGuest ? 'we don’t know your age.' : 'your profile has no birthday.'}`}
      </Text>
      <Button
        kind="smallOutline"
        label={soon ? 'Show' : isGuest ? 'Sign in' : 'Add birthday'}
        onPress={() => (isGuest ? void askGuest() : openDoor('findMe', { field: 'birthday' }))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: SPACING.sm,
    paddingHorizontal: 14,
    borderRadius: RADIUS.input,
  },
  text: { flex: 1, letterSpacing: 0 },
});

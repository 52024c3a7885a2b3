import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../Button';
import { Icon } from '../Icon';
import { Text } from '../Text';
import type { ConfirmQuestion } from './ask';
import { Sheet } from './Sheet';

export function ConfirmDialog({
  title,
  message,
  action,
  cancel = 'Cancel',
  danger = false,
  icon = danger ? 'alert-triangle' : 'help-circle',
  onAnswer,
}: ConfirmQuestion & { onAnswer: (yes: boolean) => void }) {
  const roles = useRoles();
  const color = danger ? roles.danger : roles.primary;
  return (
    <Sheet kind="dialog" label={title} header={null} onClose={() => onAnswer(false)}>
      <View style={styles.body}>
        <View style={[styles.disc, { backgroundColor: roles.soft(color) }]}>
          <Icon name={icon} size={24} color={roles.softInk(color)} />
        </View>
        <Text variant="cardTitle" center accessibilityRole="header">
          {title}
        </Text>
        {!!message && (
          <Text variant="cardBody" color="muted" center style={styles.message}>
            {message}
          </Text>
        )}
        <View style={styles.buttons}>
          <Button label={cancel} kind="secondary" onPress={() => onAnswer(false)} style={styles.cancel} />
          <Button
            label={action}
            kind={danger ? 'danger' : 'primary'}
            onPress={() => onAnswer(true)}
            style={styles.action}
          />
        </View>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  body: { alignItems: 'center', paddingTop: 24 },
  disc: {
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 14,
  },
  // An address without a place to break stays inside.
  message: { marginTop: SPACING.sm, maxWidth: '100%' },
  buttons: { alignSelf: 'stretch', flexDirection: 'row', gap: SPACING.sm, marginTop: SPACING.lg },
  cancel: { flex: 1, paddingHorizontal: SPACING.sm },
  // Half of the room, and more where its words need it.
  action: { minWidth: '48.5%', maxWidth: '70%', paddingHorizontal: SPACING.sm },
});

/*
 * Asks a yes-or-no question in a dialog sheet and reports the answer through `onResult`. Only the
 * action button gives true; the cancel button and closing the sheet both give false. The component
 * keeps no open state, so whoever renders it has to remove it after the answer.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Button } from '../Button';
import { Icon } from '../Icon';
import { Text } from '../Text';
import type { ConfirmOptions } from './prompts';
import { Sheet } from './Sheet';

/**
 * Defaults are evaluated from left to right, so `danger` must stay before `icon`, whose default
 * reads it. With `danger` set and no icon given, the triangle appears; an icon that is passed in
 * wins.
 */
export function ConfirmDialog({
  title,
  message,
  action,
  cancel = 'Cancel',
  danger = false,
  icon = danger ? 'alert-triangle' : 'help-circle',
  onResult,
}: ConfirmOptions & { onResult: (yes: boolean) => void }) {
  const colors = useColors();
  const color = danger ? colors.danger : colors.primary;
  // The title is drawn in the body, below the icon, so the sheet gets it only as its label.
  return (
    <Sheet kind="dialog" label={title} header={null} onClose={() => onResult(false)}>
      <View style={styles.body}>
        <View style={[styles.disc, { backgroundColor: colors.soft(color) }]}>
          <Icon name={icon} size={24} color={colors.softInk(color)} />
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
          <Button label={cancel} kind="secondary" onPress={() => onResult(false)} style={styles.cancel} />
          <Button
            label={action}
            kind={danger ? 'danger' : 'primary'}
            onPress={() => onResult(true)}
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
  // Makes long URLs wrap inside the dialog.
  message: { marginTop: SPACING.sm, maxWidth: '100%' },
  // Side by side if both labels fit, otherwise stacked.
  buttons: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: SPACING.sm,
    marginTop: SPACING.lg,
  },
  cancel: { flexGrow: 1, paddingHorizontal: SPACING.sm },
  action: { flexGrow: 1, minWidth: '48.5%', paddingHorizontal: SPACING.sm },
});

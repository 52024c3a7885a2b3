import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { isBirthdayRefusal } from '../../data/people/age';
import { alpha, RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { announce } from '../../ui/toast/announce';
import { openBirthday } from '../screens';

/** Shows an error or success message above a form's main button. */
export function MessageBox({ error, success }: { error?: string; success?: string }) {
  const colors = useColors();
  const message = error || success;
  useEffect(() => {
    if (message) announce(message);
  }, [message]);
  if (!error && !success) return null;
  const color = error ? colors.danger : colors.success;
  return (
    <View
      role={error ? 'alert' : 'status'}
      accessibilityLiveRegion="polite"
      style={[styles.box, { backgroundColor: colors.soft(color), borderColor: alpha(color, 0.4) }]}
    >
      <Text variant="cardBody" color={colors.softInk(color)}>
        {error ? `⚠️ ${error}` : `✅ ${success}`}
      </Text>
      {!!error && isBirthdayRefusal(error) && (
        <Button kind="smallOutline" label="Check my birthday" onPress={openBirthday} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    borderRadius: RADIUS.input,
    borderWidth: 1,
    paddingHorizontal: 14,
    paddingVertical: 10,
    gap: SPACING.sm,
  },
});

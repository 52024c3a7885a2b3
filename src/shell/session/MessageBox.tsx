import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { asksForBirthday } from '../../data/people/age';
import { alpha, RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { announce } from '../../ui/toast/announce';
import { openDoor } from '../doors';

/** What went wrong, or well, above a form's main button. */
export function MessageBox({ error, success }: { error?: string; success?: string }) {
  const roles = useRoles();
  const told = error || success;
  useEffect(() => {
    if (told) announce(told);
  }, [told]);
  if (!error && !success) return null;
  const color = error ? roles.danger : roles.success;
  return (
    <View
      role={error ? 'alert' : 'status'}
      accessibilityLiveRegion="polite"
      style={[styles.box, { backgroundColor: roles.soft(color), borderColor: alpha(color, 0.4) }]}
    >
      <Text variant="cardBody" color={roles.softInk(color)}>
        {error ? `⚠️ ${error}` : `✅ ${success}`}
      </Text>
      {!!error && asksForBirthday(error) && (
        <Button
          kind="smallOutline"
          label="Check my birthday"
          onPress={() => openDoor('findMe', { field: 'birthday' })}
        />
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

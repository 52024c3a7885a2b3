import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, RADIUS, useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { announce } from '../../ui/toast/announce';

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
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: RADIUS.input, borderWidth: 1, paddingHorizontal: 14, paddingVertical: 10 },
});

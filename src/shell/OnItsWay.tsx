import { type ReactNode, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useRoles } from '../theme';

/** What comes quicker than this needs no sign of waiting. */
const QUICK_MS = 250;

/** In the middle of what has nothing to show yet; `around` puts it where it belongs. */
export function OnItsWay({ around = (sign) => sign }: { around?: (sign: ReactNode) => ReactNode }) {
  const { primary } = useRoles();
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), QUICK_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!late) return null;
  return around(
    <View role="progressbar" aria-label="Opening" style={styles.middle}>
      <ActivityIndicator color={primary} size="large" />
    </View>,
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
});

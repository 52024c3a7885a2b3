import { type ReactNode, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useColors } from '../theme';

/** Shorter waits need no spinner. */
const DELAY_MS = 250;

/** Shows a centered spinner after a short delay. `wrapContent` adds a container around it. */
export function DelayedSpinner({
  wrapContent = (spinner) => spinner,
}: {
  wrapContent?: (spinner: ReactNode) => ReactNode;
}) {
  const { primary } = useColors();
  const [isVisible, setVisible] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setVisible(true), DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!isVisible) return null;
  return wrapContent(
    <View role="progressbar" aria-label="Opening" style={styles.middle}>
      <ActivityIndicator color={primary} size="large" />
    </View>,
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
});

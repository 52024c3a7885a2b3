/*
 * Plays a fade from 0.25 to full opacity through the browser's `animate` whenever `trigger`
 * changes to a non-zero value.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';

/** Fades its content in again after each tab change. */
export function FadeOnChange({ trigger, children }: { trigger: number; children: ReactNode }) {
  const box = useRef<ViewInstance>(null);
  useEffect(() => {
    if (!trigger) return;
    // On the web the ref holds a DOM element, hence the cast.
    const element = box.current as unknown as HTMLElement;
    const fade = element.animate([{ opacity: 0.25 }, { opacity: 1 }], 180);
    return () => fade.cancel();
  }, [trigger]);
  return (
    <View ref={box} style={styles.fill}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });

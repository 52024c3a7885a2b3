import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

interface TouchObserverProps {
  /** Called for every touch of the app. */
  onTouch: () => void;
  children: ReactNode;
}

/** Observes all touches without handling them. */
export function TouchObserver({ onTouch, children }: TouchObserverProps) {
  return (
    <View
      onStartShouldSetResponderCapture={() => {
        onTouch();
        return false;
      }}
      style={styles.all}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ all: { flex: 1 } });

import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

interface TouchObserverProps {
  /** Somebody puts a finger on the app, whatever it is for. */
  onTouch: () => void;
  children: ReactNode;
}

/** Hears each touch on its way to what it is meant for. */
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

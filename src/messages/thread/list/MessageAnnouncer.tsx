import { useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { Text } from '../../../ui/Text';
import { announce } from '../../../ui/toast/announce';

/**
 * Announces new messages. The list has no live region, because recycled rows would be announced while
 * scrolling.
 */
export function MessageAnnouncer({ text }: { text: string }) {
  const last = useRef(text);
  useEffect(() => {
    if (text && text !== last.current) announce(text);
    last.current = text;
  }, [text]);
  return (
    <Text accessibilityLiveRegion="polite" style={styles.unseen}>
      {text}
    </Text>
  );
}

const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 1, height: 1, overflow: 'hidden' },
});

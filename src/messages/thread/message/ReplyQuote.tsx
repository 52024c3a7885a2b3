/*
 * Lists the messages a reply refers to, one pressable line per message in the order of the quoted
 * array. Outside rooms the label and the strength of the coloured rule depend on how far a message
 * is from the one being answered; in rooms the label is the writer's name. Taps go to
 * scrollToMessage from the thread context.
 */
import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, useColors } from '../../../theme';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import type { MessageRow } from '../list/messageRows';
import { BUBBLE_INNER_RADIUS, BUBBLE_INSET } from './bubbleStyles';
import { LongPressContext, NO_TEXT_LABEL, useThreadContext } from './ThreadContext';

/** Labels from the quoted message up to the oldest one. */
const LEVEL_LABELS = ['REPLYING TO', 'LEVEL 2', 'LEVEL 1'];
/**
 * Read with the same index as LEVEL_LABELS. Both cover levels 0 to 2, so they must stay equally
 * long and fit the number of quoted messages.
 */
const LEVEL_OPACITY = [1, 0.7, 0.4];

interface Props extends Pick<MessageRow, 'quoted' | 'quotedWriter'> {
  isMine: boolean;
}

/** Quoted messages, one line each; a tap scrolls to the message. */
export function ReplyQuote({ quoted, quotedWriter, isMine }: Props) {
  const colors = useColors();
  const longPressProps = use(LongPressContext);
  const { isRoom, scrollToMessage } = useThreadContext();
  const ink = isMine ? colors.onPrimary : colors.primaryInk;
  return quoted.map((message, index) => {
    // Counts back from the end, as the last entry is the message being answered. With three
    // entries, index 0 gets level 2 ("LEVEL 1", opacity 0.4) and index 2 gets level 0 ("REPLYING
    // TO", opacity 1).
    const level = quoted.length - 1 - index;
    // An empty body falls back to the label too, not only a missing one.
    const text = message.body || NO_TEXT_LABEL;
    const label = isRoom ? `@${quotedWriter?.name ?? 'Raroz'}` : LEVEL_LABELS[level];
    return (
      <PressableScale
        {...longPressProps}
        key={message.id}
        accessibilityLabel={`${label}: ${text}`}
        scaleTo={0.98}
        onPress={() => scrollToMessage(message.id)}
        style={[
          styles.quote,
          !isRoom && { backgroundColor: alpha(isMine ? colors.onPrimary : colors.text, 0.08) },
        ]}
      >
        <View style={[styles.rule, { backgroundColor: alpha(ink, LEVEL_OPACITY[level]) }]} />
        <View style={styles.text}>
          <Text variant={isRoom ? 'label' : 'over'} color={ink} numberOfLines={1}>
            {label}
          </Text>
          <Text variant="caption" color={isMine ? colors.onPrimary : 'muted'} numberOfLines={1}>
            {text}
          </Text>
        </View>
      </PressableScale>
    );
  });
}

const styles = StyleSheet.create({
  quote: {
    flexDirection: 'row',
    gap: 8,
    marginHorizontal: BUBBLE_INSET,
    marginTop: BUBBLE_INSET,
    padding: 8,
    borderRadius: BUBBLE_INNER_RADIUS,
    overflow: 'hidden',
  },
  rule: { width: 3, borderRadius: 2 },
  text: { flex: 1, minWidth: 0 },
});

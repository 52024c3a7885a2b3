/*
 * Draws the chain of messages that a bubble answers, one tappable line each, in the order in which
 * they are given. A line's place in the list decides its label and the strength of its rule. The
 * hold handlers and the jump to a message come from context, so the bubble passes only the
 * messages and whose side it is on.
 */
import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, useRoles } from '../../../theme';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import type { ThreadMessage } from '../thread';
import { INNER_RADIUS, INSET } from './bubbleStyles';
import { HoldContext, useScene, WORDLESS } from './ThreadScene';

/** From the last: what is answered, what that answered, and what that one answered. */
const LABELS = ['REPLYING TO', 'LEVEL 2', 'LEVEL 1'];
const STRENGTH = [1, 0.7, 0.4];

/** What a message answers, one line each; a tap goes there. */
export function ReplyQuote({ quoted, isMine }: { quoted: ThreadMessage[]; isMine: boolean }) {
  const roles = useRoles();
  const hold = use(HoldContext);
  const { goTo } = useScene();
  const ink = isMine ? roles.onPrimary : roles.primaryInk;
  return quoted.map((message, at) => {
    // Counted from the end: three quotes get the levels 2, 1, 0 and read LEVEL 1, LEVEL 2,
    // REPLYING TO, while a single one gets 0. Both tables have three entries, so a longer chain
    // would find no label or strength.
    const level = quoted.length - 1 - at;
    const text = message.body || WORDLESS;
    return (
      <PressableScale
        {...hold}
        key={message.id}
        accessibilityLabel={`${LABELS[level]}: ${text}`}
        scaleTo={0.98}
        onPress={() => goTo(message.id)}
        style={[styles.quote, { backgroundColor: alpha(isMine ? roles.onPrimary : roles.text, 0.08) }]}
      >
        <View style={[styles.rule, { backgroundColor: alpha(ink, STRENGTH[level]) }]} />
        <View style={styles.text}>
          <Text variant="over" color={ink}>
            {LABELS[level]}
          </Text>
          <Text variant="caption" color={isMine ? roles.onPrimary : 'muted'} numberOfLines={1}>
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
    marginHorizontal: INSET,
    marginTop: INSET,
    padding: 8,
    borderRadius: INNER_RADIUS,
    overflow: 'hidden',
  },
  rule: { width: 3, borderRadius: 2 },
  text: { flex: 1, minWidth: 0 },
});

import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, useRoles } from '../../../theme';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import type { MessageRow } from '../list/rows';
import { INNER_RADIUS, INSET } from './bubbleStyles';
import { HoldContext, useScene, WORDLESS } from './ThreadScene';

/** From the last: what is answered, what that answered, and what that one answered. */
const LABELS = ['REPLYING TO', 'LEVEL 2', 'LEVEL 1'];
const STRENGTH = [1, 0.7, 0.4];

interface Props extends Pick<MessageRow, 'quoted' | 'quotedWriter'> {
  isMine: boolean;
}

/** What a message answers, one line each; a tap goes there. */
export function ReplyQuote({ quoted, quotedWriter, isMine }: Props) {
  const roles = useRoles();
  const hold = use(HoldContext);
  const { isRoom, goTo } = useScene();
  const ink = isMine ? roles.onPrimary : roles.primaryInk;
  return quoted.map((message, at) => {
    const level = quoted.length - 1 - at;
    const text = message.body || WORDLESS;
    const label = isRoom ? `@${quotedWriter?.name ?? 'Raroz'}` : LABELS[level];
    return (
      <PressableScale
        {...hold}
        key={message.id}
        accessibilityLabel={`${label}: ${text}`}
        scaleTo={0.98}
        onPress={() => goTo(message.id)}
        style={[
          styles.quote,
          !isRoom && { backgroundColor: alpha(isMine ? roles.onPrimary : roles.text, 0.08) },
        ]}
      >
        <View style={[styles.rule, { backgroundColor: alpha(ink, STRENGTH[level]) }]} />
        <View style={styles.text}>
          <Text variant={isRoom ? 'label' : 'over'} color={ink} numberOfLines={1}>
            {label}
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

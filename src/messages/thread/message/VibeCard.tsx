/*
 * Splits a message's text into a heading and detail lines and shows them as a pressable card. The
 * text is only displayed; the tap target comes from senderId alone.
 */
import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { openProfile } from '../../../shell/screens';
import { alpha, useColors } from '../../../theme';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { BUBBLE_INNER_RADIUS, BUBBLE_INSET } from './bubbleStyles';
import { LongPressContext } from './ThreadContext';

interface Props {
  text: string;
  senderId: string;
  isMine: boolean;
}

/** Rera Vode card. It opens the sender's profile, regardless of the text. */
export function VibeCard({ text, senderId, isMine }: Props) {
  const colors = useColors();
  const longPressProps = use(LongPressContext);
  const ink = isMine ? colors.onPrimary : colors.text;
  // The first line becomes the title. For "A\nB\nC" the details are B and C: B has index 0 and
  // gets the "row" variant, C gets "cardBody". Text without a line break leaves the details empty,
  // so only the title shows.
  const [title, ...details] = text.split('\n');
  return (
    <PressableScale
      {...longPressProps}
      accessibilityLabel={`${text}. Open profile`}
      scaleTo={0.98}
      onPress={() => openProfile(senderId)}
      style={[styles.card, { backgroundColor: alpha(ink, 0.08) }]}
    >
      <Text variant="label" color={ink}>
        {title}
      </Text>
      <View>
        {details.map((detail, index) => (
          <Text key={index} variant={index ? 'cardBody' : 'row'} color={ink}>
            {detail}
          </Text>
        ))}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: {
    minWidth: 180,
    margin: BUBBLE_INSET,
    marginBottom: 0,
    padding: 12,
    gap: 6,
    borderRadius: BUBBLE_INNER_RADIUS,
  },
});

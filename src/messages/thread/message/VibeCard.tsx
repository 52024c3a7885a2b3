import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { openProfile } from '../../../shell/doors';
import { alpha, useRoles } from '../../../theme';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { INNER_RADIUS, INSET } from './bubbleStyles';
import { HoldContext } from './ThreadScene';

interface Props {
  text: string;
  senderId: string;
  isMine: boolean;
}

/** Somebody's Rera Vode: it leads to the profile of who sent it, whatever is written on it. */
export function VibeCard({ text, senderId, isMine }: Props) {
  const roles = useRoles();
  const hold = use(HoldContext);
  const ink = isMine ? roles.onPrimary : roles.text;
  const [title, ...lines] = text.split('\n');
  return (
    <PressableScale
      {...hold}
      accessibilityLabel={`${text}. Open profile`}
      scaleTo={0.98}
      onPress={() => openProfile(senderId)}
      style={[styles.card, { backgroundColor: alpha(ink, 0.08) }]}
    >
      <Text variant="label" color={ink}>
        {title}
      </Text>
      <View>
        {lines.map((line, at) => (
          <Text key={at} variant={at ? 'cardBody' : 'row'} color={ink}>
            {line}
          </Text>
        ))}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: { minWidth: 180, margin: INSET, marginBottom: 0, padding: 12, gap: 6, borderRadius: INNER_RADIUS },
});

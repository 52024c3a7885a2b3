import { StyleSheet } from 'react-native';
import { ROW_GAP } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** The first faces of those who are going. */
export function GoingRow({ page: { event, faces }, onPress }: OfPage & { onPress: () => void }) {
  const [first] = faces;
  if (!first) return null;
  const others = Math.max(event.going, faces.length) - 1;
  const rest = others > 0 ? ` and ${others} other${others === 1 ? '' : 's'} locked in` : '';
  return (
    <PressableScale
      accessibilityLabel={`See who is going: ${first.username ?? ''}${rest}`}
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <AvatarStack
        size={28}
        max={6}
        fallback="?"
        people={faces.map(({ id, username, avatar_url }) => ({ id, name: username, url: avatar_url }))}
      />
      <Text variant="cardBody" color="muted" numberOfLines={2} style={styles.text}>
        {!!first.username && <Text variant="cardBody" style={styles.name}>{`@${first.username}`}</Text>}
        {rest}
      </Text>
      <Icon name="chevron-right" size={17} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, minHeight: 44, borderRadius: 14 },
  text: { flex: 1 },
  name: { fontWeight: '700' },
});

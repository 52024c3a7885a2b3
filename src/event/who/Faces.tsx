import { StyleSheet, View } from 'react-native';
import { crewLine } from '../../eventkit/card/cardText';
import { ROW_GAP, useRoles } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

const SIZE = 28;
const MOST = 4;

/** Who of them are one's own people, in words. */
export function facesText({ event, standing, rights, isOver, isCancelled }: OfPage['page']) {
  const isPast = isOver || isCancelled;
  if (!event.going) return isPast || rights.isOrganiser ? 'Nobody so far' : 'Be the first to lock in';
  if (isPast) return 'See who was going';
  return standing.crewCount ? crewLine(standing.crewCount) : 'See who is going';
}

/** Up to four of those who go: the people one follows, if there are any. */
export function Faces({ page }: OfPage) {
  const roles = useRoles();
  const { event, userId, faces, standing } = page;
  const most = Math.min(MOST, standing.crewCount || event.going);
  const people =
    faces?.map(({ id, username, avatar_url }) => ({ id, name: username, url: avatar_url })) ??
    // While they are read, their room is kept.
    Array.from({ length: most }, () => ({ name: ' ', color: roles.fillStrong }));
  return (
    <View style={styles.row}>
      {!!userId && most > 0 && (
        <AvatarStack
          size={SIZE}
          max={most}
          fallback={faces ? '?' : ' '}
          ground={roles.surface}
          people={people}
        />
      )}
      <Text variant="label" numberOfLines={2} style={styles.text}>
        {facesText(page)}
      </Text>
      {event.going > 0 && <Icon name="chevron-right" size={17} color="muted" />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, minHeight: SIZE + 4 },
  text: { flex: 1, letterSpacing: 0 },
});

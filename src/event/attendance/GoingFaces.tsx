import { StyleSheet, View } from 'react-native';
import { crewGoingText } from '../../eventkit/card/cardText';
import { ROW_GAP, useColors } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';

const PICTURE_SIZE = 28;
const MAX_PICTURES = 4;

/** Returns the text next to the profile pictures, such as the number of followed people who are going. */
export function goingText({ event, viewerStatus, rights, isOver, isCancelled }: EventPageProps['page']) {
  const isPast = isOver || isCancelled;
  if (!event.going) return isPast || rights.isOrganiser ? 'Nobody so far' : 'Be the first to lock in';
  if (isPast) return 'See who was going';
  return viewerStatus.crewCount ? crewGoingText(viewerStatus.crewCount) : 'See who is going';
}

/** Shows up to four people who are going, preferably those the viewer follows. */
export function GoingFaces({ page }: EventPageProps) {
  const colors = useColors();
  const { event, userId, faces, viewerStatus } = page;
  const maxCount = Math.min(MAX_PICTURES, viewerStatus.crewCount || event.going);
  const people =
    faces?.map(({ id, username, avatar_url }) => ({ id, name: username, url: avatar_url })) ??
    // Render placeholders while loading, so that the layout doesn't shift.
    Array.from({ length: maxCount }, () => ({ name: ' ', color: colors.fillStrong }));
  return (
    <View style={styles.row}>
      {!!userId && maxCount > 0 && (
        <AvatarStack
          size={PICTURE_SIZE}
          max={maxCount}
          fallback={faces ? '?' : ' '}
          background={colors.surface}
          people={people}
        />
      )}
      <Text variant="label" numberOfLines={2} style={styles.text}>
        {goingText(page)}
      </Text>
      {event.going > 0 && <Icon name="chevron-right" size={17} color="muted" />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, minHeight: PICTURE_SIZE + 4 },
  text: { flex: 1, letterSpacing: 0 },
});

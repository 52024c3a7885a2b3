import { FlatList, StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import type { Present } from '../../data/events/night/presence';
import type { Event } from '../../data/records';
import { useHere } from '../../device/place/here';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Skeleton } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { useVisit } from '../useVisit';
import { inCommon, inOrder } from './order';
import { CARD_HEIGHT, PresentCard } from './PresentCard';

interface Props {
  event: Event;
  userId: string | null;
  /** Null until they were read. */
  people: Present[] | null;
  hasFailed?: boolean;
  onRetry?: () => void;
  isHere: boolean;
  /** People can still touch down. */
  isOpen: boolean;
  onStar?: (person: Present) => void;
  /** To a match. */
  onWrite?: (person: Present) => void;
}

/** How many are at the event, who they are, and the way to join them. */
export function PresenceBar({
  event,
  userId,
  people,
  hasFailed,
  onRetry,
  isHere,
  isOpen,
  onStar,
  onWrite,
}: Props) {
  const visit = useVisit(event, userId);
  const here = useHere();
  const interests = useAuth().profile?.interests ?? [];
  // The list names 500 at most, and nobody across a block.
  const count = Math.max(event.here_count ?? 0, people?.length ?? 0);
  return (
    <View role="region" aria-label="Who is here" style={styles.bar}>
      <View style={styles.head}>
        {count > 0 ? <StatusDot /> : <Icon name="users" size={18} color="muted" />}
        <View style={styles.words}>
          <Text variant="row">{`${grouped(count)} ${count === 1 ? 'person' : 'people'} here now`}</Text>
          <Text variant="caption">{count ? 'Let in or checked in' : 'Be the first to check in'}</Text>
        </View>
        {(isOpen || isHere) && (
          <Button
            kind={isHere ? 'smallDone' : 'smallOutline'}
            icon={isHere ? 'check-circle' : 'map-pin'}
            label={isHere ? 'CHECKED IN' : 'CHECK IN'}
            busy={visit.isBusy('touchDown')}
            disabled={isHere}
            onPress={visit.touchDown}
          />
        )}
      </View>
      {!people && hasFailed && <InlineError title="Who is here unavailable" onRetry={onRetry} />}
      {!people && !hasFailed && !!userId && <Skeleton height={CARD_HEIGHT} radius={14} />}
      {!!people?.length && (
        <FlatList
          horizontal
          data={inOrder(people, here, interests)}
          keyExtractor={({ id }) => id}
          initialNumToRender={4}
          windowSize={5}
          showsHorizontalScrollIndicator={false}
          style={styles.strip}
          contentContainerStyle={styles.cards}
          renderItem={({ item }) => (
            <PresentCard
              person={item}
              isOwn={item.id === userId}
              shared={inCommon(item.interests, interests).length}
              onStar={() => onStar?.(item)}
              onWrite={() => onWrite?.(item)}
            />
          )}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { gap: SPACING.md },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: SPACING.sm,
    minHeight: 44,
  },
  words: { flex: 1, minWidth: 120 },
  // As far as the card's own border.
  strip: { marginHorizontal: 1 - GUTTER, flexGrow: 0 },
  cards: { paddingHorizontal: GUTTER - 1, gap: 10 },
});

import { FlatList, Pressable, StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import type { PresentPerson } from '../../data/events/night/presence';
import type { Event } from '../../data/records';
import { useLastPosition } from '../../device/place/lastPosition';
import { HIDDEN_NAMES_TEXTS, useHiddenNamesReason } from '../../eventkit/useHiddenNamesReason';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING, useColors } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Skeleton } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { useVisitActions } from '../useVisitActions';
import { PERSON_CARD_HEIGHT, PresentPersonCard } from './PresentPersonCard';
import { sharedInterests, sortPresentPeople } from './sortPresentPeople';

interface PresenceBarProps {
  event: Event;
  userId: string | null;
  /** People visible to the viewer; null while loading. */
  people: PresentPerson[] | null;
  hasFailed?: boolean;
  onRetry?: () => void;
  isHere: boolean;
  /** True while Touch Down is open. */
  isOpen: boolean;
  /** True if the user seems to be at the venue. */
  isNear: boolean;
  isExpanded: boolean;
  setExpanded: (isExpanded: boolean) => void;
  onStar?: (person: PresentPerson) => void;
  /** Opens a chat with a match. */
  onWrite?: (person: PresentPerson) => void;
}

/** Shows how many people are at the event. Expands to a list of them with a button to touch down. */
export function PresenceBar({
  event,
  userId,
  isHere,
  isOpen,
  isNear,
  isExpanded,
  setExpanded,
  people,
  ...rest
}: PresenceBarProps) {
  const colors = useColors();
  const visit = useVisitActions(event, userId);
  // The list has up to 500 people and omits blocked ones, so it may be shorter than the count.
  const count = Math.max(event.here_count ?? 0, people?.length ?? 0);
  const text = count
    ? `${groupThousands(count)} ${count === 1 ? 'person' : 'people'} here now`
    : 'Be the first to check in';
  const showsButton = isNear && isOpen && !isHere && !isExpanded;
  const faces = people?.map(({ id, name, avatarUrl }) => ({ id, name, url: avatarUrl })) ?? [];
  const checkIn = (
    <Button
      kind={isHere ? 'smallDone' : 'smallOutline'}
      icon={isHere ? undefined : 'map-pin'}
      label={isHere ? 'CHECKED IN' : 'CHECK IN'}
      busy={visit.isBusy('touchDown')}
      onPress={() => {
        if (isHere) return visit.undoTouchDown();
        setExpanded(true);
        visit.touchDown();
      }}
    />
  );
  return (
    <View role="region" aria-label="Who is here">
      <View style={styles.row}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={text}
          aria-expanded={isExpanded}
          onPress={() => setExpanded(!isExpanded)}
          style={styles.head}
        >
          {faces.length > 0 && (
            <AvatarStack people={faces} size={24} max={showsButton ? 2 : 3} background={colors.surface} />
          )}
          {count > 0 ? <StatusDot /> : <Icon name="users" size={16} color="muted" />}
          <Text
            variant="label"
            color={count ? colors.ink(colors.success) : 'muted'}
            numberOfLines={2}
            style={styles.text}
          >
            {text}
          </Text>
          {!showsButton && <Icon name={isExpanded ? 'chevron-up' : 'chevron-down'} size={17} color="muted" />}
        </Pressable>
        {showsButton && checkIn}
      </View>
      {isExpanded && (
        <View style={styles.more}>
          <View style={styles.row}>
            <Text variant="caption" style={styles.text}>
              {count ? 'Let in or checked in' : 'Nobody has checked in yet'}
            </Text>
            {(isOpen || isHere) && checkIn}
          </View>
          <PeopleList {...{ userId, people, isHere, ...rest }} />
          {!!people && (
            <HiddenNamesNote
              {...{ userId, people, isHere, isOpen }}
              eventId={event.id}
              isShort={people.length < count}
            />
          )}
        </View>
      )}
    </View>
  );
}

interface HiddenNamesNoteProps extends Pick<PresenceBarProps, 'userId' | 'isHere' | 'isOpen'> {
  eventId: string;
  people: PresentPerson[];
  /** More people are here than the list shows. */
  isShort: boolean;
}

/** Explains why the list contains only friends. */
function HiddenNamesNote({ userId, eventId, people, isHere, isOpen, isShort }: HiddenNamesNoteProps) {
  // The user is in the list once the Touch Down is stored. A repeated one may have another reason.
  const since = people.find(({ id }) => id === userId)?.since;
  const reason = useHiddenNamesReason(userId, eventId, since);
  if (reason && reason !== 'absent')
    return isShort && <Text variant="caption">{HIDDEN_NAMES_TEXTS[reason]}</Text>;
  if (!people.length) return <Text variant="caption">Touch down to see who is here</Text>;
  return (
    !isHere &&
    isOpen &&
    isShort && <Text variant="caption">These are your friends. Touch down to see everybody.</Text>
  );
}

type PeopleListProps = Pick<
  PresenceBarProps,
  'userId' | 'people' | 'isHere' | 'hasFailed' | 'onRetry' | 'onStar' | 'onWrite'
>;

function PeopleList({ userId, people, isHere, hasFailed, onRetry, onStar, onWrite }: PeopleListProps) {
  const position = useLastPosition();
  const interests = useAuth().profile?.interests ?? [];
  if (!people && hasFailed) return <InlineError title="Who is here unavailable" onRetry={onRetry} />;
  if (!people && userId) return <Skeleton height={PERSON_CARD_HEIGHT} radius={14} />;
  if (!people?.length) return !people && <Text variant="caption">Touch down to see who is here</Text>;
  return (
    <FlatList
      horizontal
      data={sortPresentPeople(people, position, interests)}
      keyExtractor={({ id }) => id}
      initialNumToRender={4}
      windowSize={5}
      showsHorizontalScrollIndicator={false}
      style={styles.strip}
      contentContainerStyle={styles.cards}
      renderItem={({ item }) => (
        <PresentPersonCard
          person={item}
          isOwn={item.id === userId}
          canStar={isHere}
          sharedCount={sharedInterests(item.interests, interests).length}
          onStar={() => onStar?.(item)}
          onWrite={() => onWrite?.(item)}
        />
      )}
    />
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  head: { flex: 1, minWidth: 0, minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { flex: 1, minWidth: 0, letterSpacing: 0 },
  more: { gap: SPACING.sm, paddingBottom: SPACING.md },
  // Extends to the border of the card.
  strip: { marginHorizontal: 1 - GUTTER, flexGrow: 0 },
  cards: { paddingHorizontal: GUTTER - 1, gap: 10 },
});

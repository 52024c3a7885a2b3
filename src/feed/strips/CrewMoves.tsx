import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { crewLine } from '../../eventkit/card/cardText';
import { CATEGORY_CONFIG } from '../../eventkit/categories';
import type { FeedSection } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { CrewMove, FeedPeople } from '../people';
import { Rail } from './Rail';
import { StripHead } from './StripHead';

/** Where the people whom the viewer follows are going next. */
export default function CrewMoves({ section, people }: { section: FeedSection; people: FeedPeople | null }) {
  if (!people?.moves.length || !section.userId) return null;
  return (
    <View style={styles.strip}>
      <StripHead icon="map" title="CREW'S NEXT MOVES" caption="Events people you follow are attending" />
      <Rail label="Crew's next moves">
        {people.moves.map((move) => (
          <MoveCard key={move.event.id} move={move} onPress={() => section.onOpenEventById(move.event.id)} />
        ))}
      </Rail>
    </View>
  );
}

function MoveCard({ move, onPress }: { move: CrewMove; onPress: () => void }) {
  const roles = useRoles();
  const { title, event_date, city, address, category } = move.event;
  const known = CATEGORY_CONFIG[category ?? ''];
  const color = known?.color ?? roles.primary;
  const day = shortDate(event_date, { weekday: true });
  const place = city || address;
  const going = `${move.going} you follow`;
  return (
    <PressableScale
      accessibilityLabel={[title, day, place, crewLine(move.going)].filter(Boolean).join(', ')}
      onPress={onPress}
    >
      <GlassView style={styles.card}>
        <View style={[styles.category, { backgroundColor: roles.soft(color) }]}>
          <Text variant="over" color={roles.softInk(color)} numberOfLines={1}>
            {known?.label ?? (category || 'Event')}
          </Text>
        </View>
        <Text variant="row" numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <Fact icon="calendar" words={day} />
        <Fact icon="map-pin" words={place} />
        <View style={styles.line}>
          <AvatarStack
            people={move.people.map(({ username, avatar_url }) => ({ name: username, url: avatar_url }))}
            ground={roles.surface}
          />
          <Text variant="small" color="text">
            {going}
          </Text>
        </View>
      </GlassView>
    </PressableScale>
  );
}

const Fact = ({ icon, words }: { icon: string; words: string | null }) =>
  words ? (
    <View style={styles.line}>
      <Icon name={icon} size={13} color="muted" />
      <Text variant="small" numberOfLines={1} style={styles.words}>
        {words}
      </Text>
    </View>
  ) : null;

const styles = StyleSheet.create({
  strip: { gap: ROW_GAP },
  card: { width: 172, flexGrow: 1, padding: ROW_GAP, gap: 6, borderRadius: RADIUS.glass, boxShadow: 'none' },
  category: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    minHeight: 22,
    justifyContent: 'center',
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
  },
  // Two lines, so that what follows stands at one height in all cards.
  title: { minHeight: 40 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  words: { flex: 1, minWidth: 0 },
});

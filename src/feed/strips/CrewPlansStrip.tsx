import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { crewGoingText } from '../../eventkit/card/cardText';
import { getCategoryColor, getEventCategoryLabel } from '../../eventkit/categories';
import type { FeedSlotProps } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { CrewPlan, FeedPeopleData } from '../feedPeople';
import { FeedRail } from './FeedRail';
import { StripHeader } from './StripHeader';

/** Shows upcoming events that followed people are going to. */
export default function CrewPlansStrip({
  section,
  people,
}: {
  section: FeedSlotProps;
  people: FeedPeopleData | null;
}) {
  if (!people?.moves.length || !section.userId) return null;
  return (
    <View style={styles.strip}>
      <StripHeader icon="map" title="CREW'S NEXT MOVES" caption="Events people you follow are attending" />
      <FeedRail label="Crew's next moves">
        {people.moves.map((plan) => (
          <CrewPlanCard
            key={plan.event.id}
            plan={plan}
            onPress={() => section.onOpenEventById(plan.event.id)}
          />
        ))}
      </FeedRail>
    </View>
  );
}

function CrewPlanCard({ plan, onPress }: { plan: CrewPlan; onPress: () => void }) {
  const colors = useColors();
  const { title, event_date, city, address, category } = plan.event;
  const color = getCategoryColor(category);
  const day = shortDate(event_date, { weekday: true });
  const location = city || address;
  const going = `${plan.going} you follow`;
  return (
    <PressableScale
      accessibilityLabel={[title, day, location, crewGoingText(plan.going)].filter(Boolean).join(', ')}
      onPress={onPress}
    >
      <GlassView style={styles.card}>
        <View style={[styles.category, { backgroundColor: colors.soft(color) }]}>
          <Text variant="over" color={colors.softInk(color)} numberOfLines={1}>
            {getEventCategoryLabel(plan.event) || 'Event'}
          </Text>
        </View>
        <Text variant="row" numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <PlanFact icon="calendar" text={day} />
        <PlanFact icon="map-pin" text={location} />
        <View style={styles.line}>
          <AvatarStack
            people={plan.people.map(({ username, avatar_url }) => ({ name: username, url: avatar_url }))}
            background={colors.surface}
          />
          <Text variant="small" color="text">
            {going}
          </Text>
        </View>
      </GlassView>
    </PressableScale>
  );
}

const PlanFact = ({ icon, text }: { icon: string; text: string | null }) =>
  text ? (
    <View style={styles.line}>
      <Icon name={icon} size={13} color="muted" />
      <Text variant="small" numberOfLines={1} style={styles.words}>
        {text}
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
  // Reserve two lines, so that the content below is aligned in all cards.
  title: { minHeight: 40 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  words: { flex: 1, minWidth: 0 },
});

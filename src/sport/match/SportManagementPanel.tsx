import { type ComponentType, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AwardCeremonyPanel } from '../../eventkit/awards/AwardCeremonyPanel';
import { EventFollowButton } from '../../eventkit/follow/EventFollowButton';
import type { EventSection } from '../../shell/slots';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { CommentaryTab } from './CommentaryTab';
import { FixturesTab } from './FixturesTab';
import { MediaTab } from './MediaTab';
import { ScoreboardTab } from './ScoreboardTab';
import { TeamsTab } from './TeamsTab';
import { type OfMatchDay, useMatchDay } from './useMatchDay';

const TABS = [
  { key: 'teams', label: 'Teams', icon: 'users' },
  { key: 'fixtures', label: 'Fixtures', icon: 'calendar' },
  { key: 'scoreboard', label: 'Table', icon: 'bar-chart-2' },
  { key: 'commentary', label: 'Live', icon: 'radio' },
  { key: 'awards', label: 'Awards', icon: 'award' },
  { key: 'media', label: 'Media', icon: 'image' },
] as const;
type TabKey = (typeof TABS)[number]['key'];

const CONTENT: Record<TabKey, ComponentType<OfMatchDay>> = {
  teams: TeamsTab,
  fixtures: FixturesTab,
  scoreboard: ScoreboardTab,
  commentary: CommentaryTab,
  awards: ({ day }) => <AwardCeremonyPanel event={day.event} />,
  media: MediaTab,
};

/** So much of the window's height keeps the tabs under the thumb when a short list takes the place of a long one. */
const STAYS = 0.6;

/** Where a sport event's team enters who plays, keeps the score and tells how it goes. */
export default function SportManagementPanel({ event }: Pick<EventSection, 'event'>) {
  const day = useMatchDay(event);
  const { height, cards: hasMouse } = useWindow();
  const [asked, setAsked] = useState<TabKey | null>(null);
  const { state, value } = day.fixtures;
  // Once there is something to score, that is what one comes for.
  const [first, setFirst] = useState<TabKey | null>(null);
  if (!first && (value || state === 'error')) setFirst(value && !value.length ? 'teams' : 'fixtures');
  const chosen = asked ?? first;
  const Content = chosen && CONTENT[chosen];
  const tabs = TABS.map((tab) =>
    tab.key === 'teams' && !day.meta.team_sport ? { ...tab, label: 'Athletes' } : tab,
  );
  return (
    <View style={[styles.panel, { minHeight: height * STAYS }]}>
      <View style={styles.head}>
        <Text aria-hidden style={styles.sign}>
          {day.meta.icon}
        </Text>
        <View style={styles.title}>
          <Text variant="over" color="primaryInk">
            SPORT MANAGEMENT
          </Text>
          <Text variant="heading">{day.meta.name}</Text>
        </View>
        <EventFollowButton eventId={event.id} isSport />
      </View>
      <ChipRow
        soft
        label="Match day"
        // A mouse can't swipe.
        small={hasMouse}
        wrap={hasMouse}
        bleed={hasMouse ? 0 : GUTTER}
        options={tabs}
        value={chosen}
        onChange={setAsked}
        style={styles.tabs}
      />
      {Content ? <Content key={event.id} day={day} /> : <SkeletonRows />}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: SPACING.xs },
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  sign: { fontSize: 28, lineHeight: 36 },
  title: { flex: 1, minWidth: 0, gap: 2 },
  tabs: { marginTop: SPACING.sm },
});

/*
 * Loads one event's match-day data through `useMatchDay` and hands the result as `day` to the
 * component of the active tab. The user's choice decides the tab; before any choice, the state of
 * the fixtures does. While neither gives a tab, the frame shows skeleton rows.
 */
import { type ComponentType, useState } from 'react';
import { AwardCeremonyPanel } from '../../eventkit/awards/AwardCeremonyPanel';
import { EventFollowButton } from '../../eventkit/follow/EventFollowButton';
import { ManagementFrame } from '../../eventkit/ManagementFrame';
import type { EventSlotProps } from '../../shell/slots';
import { SkeletonRows } from '../../ui/Skeleton';
import { CommentaryTab } from './CommentaryTab';
import { FixturesTab } from './FixturesTab';
import { MediaTab } from './MediaTab';
import { participantNoun } from './matchRounds';
import { ScoreboardTab } from './ScoreboardTab';
import { TeamsTab } from './TeamsTab';
import { type MatchDayTabProps, useMatchDay } from './useMatchDay';

const TABS = [
  { key: 'teams', label: 'Teams', icon: 'users' },
  { key: 'fixtures', label: 'Fixtures', icon: 'calendar' },
  { key: 'scoreboard', label: 'Table', icon: 'bar-chart-2' },
  { key: 'commentary', label: 'Live', icon: 'radio' },
  { key: 'awards', label: 'Awards', icon: 'award' },
  { key: 'media', label: 'Media', icon: 'image' },
] as const;
type TabKey = (typeof TABS)[number]['key'];

/**
 * The `Record` over `TabKey` makes a key added to `TABS` without a component here a type error.
 */
const TAB_CONTENTS: Record<TabKey, ComponentType<MatchDayTabProps>> = {
  teams: TeamsTab,
  fixtures: FixturesTab,
  scoreboard: ScoreboardTab,
  commentary: CommentaryTab,
  // Defined at module level so that its identity stays the same between renders; created inside
  // the panel, it would remount the awards on each render.
  awards: ({ day }) => <AwardCeremonyPanel event={day.event} />,
  media: MediaTab,
};

/** Panel for the event's team to enter teams, scores and commentary. */
export default function SportManagementPanel({ event }: Pick<EventSlotProps, 'event'>) {
  const day = useMatchDay(event);
  const [selectedTab, setSelectedTab] = useState<TabKey | null>(null);
  const { state, value } = day.fixtures;
  // Start with the fixtures if there are any.
  const [initialTab, setInitialTab] = useState<TabKey | null>(null);
  // Setting state during render makes React render again at once, and the `!initialTab` check
  // stops a loop. It also fixes the decision: an empty list opens the teams, three fixtures or a
  // failed load without a value open the fixtures, and later reloads don't move the user.
  if (!initialTab && (value || state === 'error'))
    setInitialTab(value && !value.length ? 'teams' : 'fixtures');
  const activeTab = selectedTab ?? initialTab;
  const Content = activeTab && TAB_CONTENTS[activeTab];
  // Only the label changes, to "Teams" or "Athletes"; the key stays `teams`, so the lookup in
  // `TAB_CONTENTS` still works.
  const tabs = TABS.map((tab) =>
    tab.key === 'teams' ? { ...tab, label: `${participantNoun(day.meta)}s` } : tab,
  );
  return (
    <ManagementFrame
      emoji={day.meta.icon}
      overline="SPORT MANAGEMENT"
      title={day.meta.name}
      end={<EventFollowButton eventId={event.id} isSport />}
      label="Match day"
      tabs={tabs}
      selectedTab={activeTab}
      onChoose={setSelectedTab}
    >
      {Content ? <Content key={event.id} day={day} /> : <SkeletonRows />}
    </ManagementFrame>
  );
}

import { type ComponentType, useState } from 'react';
import { AwardCeremonyPanel } from '../../eventkit/awards/AwardCeremonyPanel';
import { EventFollowButton } from '../../eventkit/follow/EventFollowButton';
import { ManagementFrame } from '../../eventkit/ManagementFrame';
import type { EventSection } from '../../shell/slots';
import { SkeletonRows } from '../../ui/Skeleton';
import { CommentaryTab } from './CommentaryTab';
import { FixturesTab } from './FixturesTab';
import { MediaTab } from './MediaTab';
import { nounOf } from './rounds';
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

/** Where a sport event's team enters who plays, keeps the score and tells how it goes. */
export default function SportManagementPanel({ event }: Pick<EventSection, 'event'>) {
  const day = useMatchDay(event);
  const [asked, setAsked] = useState<TabKey | null>(null);
  const { state, value } = day.fixtures;
  // Once there is something to score, that is what one comes for.
  const [first, setFirst] = useState<TabKey | null>(null);
  if (!first && (value || state === 'error')) setFirst(value && !value.length ? 'teams' : 'fixtures');
  const chosen = asked ?? first;
  const Content = chosen && CONTENT[chosen];
  const tabs = TABS.map((tab) => (tab.key === 'teams' ? { ...tab, label: `${nounOf(day.meta)}s` } : tab));
  return (
    <ManagementFrame
      sign={day.meta.icon}
      over="SPORT MANAGEMENT"
      title={day.meta.name}
      end={<EventFollowButton eventId={event.id} isSport />}
      label="Match day"
      tabs={tabs}
      chosen={chosen}
      onChoose={setAsked}
    >
      {Content ? <Content key={event.id} day={day} /> : <SkeletonRows />}
    </ManagementFrame>
  );
}

import { type ComponentType, useState } from 'react';
import { programmeKind } from '../../data/events/eventKinds';
import { AwardCeremonyPanel } from '../../eventkit/awards/AwardCeremonyPanel';
import { ManagementFrame } from '../../eventkit/ManagementFrame';
import type { EventSection } from '../../shell/slots';
import { LineupTab } from './LineupTab';
import { ScoresTab } from './ScoresTab';
import { SessionsTab } from './SessionsTab';
import { StagesTab } from './StagesTab';
import { type ProgrammeTab, type TabKey, tabsOf } from './tabs';
import { UpdatesTab } from './UpdatesTab';
import { VendorsTab } from './VendorsTab';

const CONTENT: Record<TabKey, ComponentType<ProgrammeTab>> = {
  lineup: LineupTab,
  stages: StagesTab,
  sessions: SessionsTab,
  vendors: VendorsTab,
  scores: ScoresTab,
  awards: AwardCeremonyPanel,
  updates: UpdatesTab,
};

/** Where an event's team builds the programme before the day and keeps it true during it. */
export default function EventManagementPanel({ event }: Pick<EventSection, 'event'>) {
  const kind = programmeKind(event);
  const tabs = tabsOf(kind);
  const [chosen, setChosen] = useState(tabs[0].key);
  const Content = tabs.some(({ key }) => key === chosen) ? CONTENT[chosen] : undefined;
  return (
    <ManagementFrame
      sign={kind.icon}
      over="EVENT MANAGEMENT"
      title={kind.label}
      label="Programme"
      tabs={tabs}
      chosen={chosen}
      onChoose={setChosen}
    >
      {Content && <Content key={event.id} event={event} kind={kind} />}
    </ManagementFrame>
  );
}

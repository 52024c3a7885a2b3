import { type ComponentType, useState } from 'react';
import { programmeConfig } from '../../data/events/eventKinds';
import { AwardCeremonyPanel } from '../../eventkit/awards/AwardCeremonyPanel';
import { ManagementFrame } from '../../eventkit/ManagementFrame';
import type { EventSlotProps } from '../../shell/slots';
import { LineupTab } from './LineupTab';
import { type ProgrammeTabKey, type ProgrammeTabProps, programmeTabsOf } from './programmeTabs';
import { ScoresTab } from './ScoresTab';
import { SessionsTab } from './SessionsTab';
import { StagesTab } from './StagesTab';
import { UpdatesTab } from './UpdatesTab';
import { VendorsTab } from './VendorsTab';

const TAB_CONTENTS: Record<ProgrammeTabKey, ComponentType<ProgrammeTabProps>> = {
  lineup: LineupTab,
  stages: StagesTab,
  sessions: SessionsTab,
  vendors: VendorsTab,
  scores: ScoresTab,
  awards: AwardCeremonyPanel,
  updates: UpdatesTab,
};

export default function EventManagementPanel({ event }: Pick<EventSlotProps, 'event'>) {
  const kind = programmeConfig(event);
  const tabs = programmeTabsOf(kind);
  const [selectedTab, setSelectedTab] = useState(tabs[0].key);
  const Content = tabs.some(({ key }) => key === selectedTab) ? TAB_CONTENTS[selectedTab] : undefined;
  return (
    <ManagementFrame
      emoji={kind.icon}
      overline="EVENT MANAGEMENT"
      title={kind.label}
      label="Programme"
      tabs={tabs}
      selectedTab={selectedTab}
      onChoose={setSelectedTab}
    >
      {Content && <Content key={event.id} event={event} kind={kind} />}
    </ManagementFrame>
  );
}

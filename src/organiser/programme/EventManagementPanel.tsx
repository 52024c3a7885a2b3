import { type ComponentType, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { eventKind, getEventMgmtConfig } from '../../data/events/eventKinds';
import { AwardCeremonyPanel } from '../../eventkit/awards/AwardCeremonyPanel';
import type { EventSection } from '../../shell/slots';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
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

/** So much of the window's height keeps the tabs under the thumb when a short list takes the place of a long one. */
const STAYS = 0.6;

/** Where an event's team builds the programme before the day and keeps it true during it. */
export default function EventManagementPanel({ event }: Pick<EventSection, 'event'>) {
  const kind = getEventMgmtConfig(eventKind(event));
  const tabs = tabsOf(kind);
  const [chosen, setChosen] = useState(tabs[0].key);
  const { height } = useWindow();
  const Content = tabs.some(({ key }) => key === chosen) ? CONTENT[chosen] : undefined;
  return (
    <View style={[styles.panel, { minHeight: height * STAYS }]}>
      <View style={styles.head}>
        <Text aria-hidden style={styles.sign}>
          {kind.icon}
        </Text>
        <View style={styles.title}>
          <Text variant="over" color="primaryInk">
            EVENT MANAGEMENT
          </Text>
          <Text variant="heading">{kind.label}</Text>
        </View>
      </View>
      <ChipRow
        soft
        label="Programme"
        bleed={GUTTER}
        options={tabs}
        value={chosen}
        onChange={setChosen}
        style={styles.tabs}
      />
      {Content && <Content key={event.id} event={event} kind={kind} />}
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

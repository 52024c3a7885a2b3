import { useState } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { SlotRows } from '../../shell/SlotRows';
import { SlotSection } from '../../shell/SlotSection';
import { type EventSection, slotsOf } from '../../shell/slots';
import { SPACING } from '../../theme';
import { StickyHead } from '../../ui/StickyHead';
import { Tabs } from '../../ui/Tabs';

const TABS = [
  { key: 'eventInfo', label: 'Info' },
  { key: 'eventManage', label: '⚙️ Manage' },
  { key: 'eventPolls', label: 'Polls' },
  { key: 'eventPlaylist', label: 'Playlist' },
] as const;

/** The pages within the event's page. One alone needs no tab, and none stands without something under it. */
export default function EventTabs(section: EventSection) {
  const [chosen, setChosen] = useState<(typeof TABS)[number]['key']>('eventInfo');
  const now = useMinute();
  const tabs = TABS.filter(
    ({ key }) => (key !== 'eventManage' || section.rights.isCoHost) && slotsOf(key, section, now).length > 0,
  );
  // Whoever is no longer a co-host stands before the first one again.
  const shown = tabs.find(({ key }) => key === chosen) ?? tabs[0];
  if (!shown) return null;
  const [only, ...others] = slotsOf(shown.key, section, now);
  // By itself it stands among its neighbours like any other section.
  if (tabs.length === 1 && !others.length) return <SlotSection row={only} given={section} />;
  return (
    <StickyHead
      head={
        tabs.length > 1 && (
          <Tabs label="More about this Yolv" items={tabs} value={shown.key} onChange={setChosen} />
        )
      }
      style={{ gap: SPACING.lg }}
    >
      <SlotRows key={shown.key} host={shown.key} given={section} gap={SPACING.lg} />
    </StickyHead>
  );
}

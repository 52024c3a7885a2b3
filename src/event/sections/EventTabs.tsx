import { type ReactNode, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { SlotRows } from '../../shell/SlotRows';
import { allSlotsOf, slotsOf } from '../../shell/slots';
import { SPACING } from '../../theme';
import { CollapsingHeaderContext } from '../../ui/collapsingHeader';
import { StickyHeader } from '../../ui/StickyHeader';
import { Suspendable } from '../../ui/Suspendable';
import { Tabs } from '../../ui/Tabs';
import { useWindow } from '../../ui/useWindow';
import type { EventPageProps } from '../useEventPage';

const TABS = [
  { key: 'eventInfo', label: 'Info' },
  { key: 'eventManage', label: '⚙️ Manage' },
  { key: 'eventPolls', label: 'Polls' },
  { key: 'eventPlaylist', label: 'Playlist' },
] as const;

type TabKey = (typeof TABS)[number]['key'];

/** Space above and below a tab's content while the tabs stick to the top. */
const TAB_CONTENT_MARGIN = 150;
/** Mounts all sections at once, which is needed to find the scroll position of a linked one. */
const MOUNT_ALL_DISTANCE = 100_000;

interface EventTabsProps extends EventPageProps {
  /** Sections of the page itself, shown under "Info". */
  infoSections: Record<string, ReactNode>;
  /** Distance below the viewport at which sections mount. */
  mountDistance: number;
  /** Shown at the end of "Info". */
  children: ReactNode;
}

/** Shows all further sections in tabs that stick below the header. */
export function EventTabs({ page, infoSections, mountDistance, children }: EventTabsProps) {
  const { section } = page;
  const { linked } = section;
  const [selectedKey, setSelectedKey] = useState<TabKey>('eventInfo');
  const [openedKeys, setOpenedKeys] = useState<readonly TabKey[]>([]);
  const [handledLink, setHandledLink] = useState(linked);
  const now = useMinute();
  const { height } = useWindow();
  const pinned = use(CollapsingHeaderContext);
  const top = useRef<ViewInstance>(null);
  const slotHostOf = (key: TabKey) => (key === 'eventInfo' && section.isOver ? 'eventInfoAfter' : key);
  const tabs = TABS.filter(
    ({ key }) =>
      (key !== 'eventManage' || section.rights.isCoHost || section.rights.canScan) &&
      slotsOf(slotHostOf(key), section, now).length > 0,
  );
  // Falls back to the first tab if the selected one disappears, such as for a removed co-host.
  const activeTab = tabs.find(({ key }) => key === selectedKey) ?? tabs[0];
  const linkedTab =
    linked && tabs.find(({ key }) => allSlotsOf(slotHostOf(key)).some((row) => row.key === linked.key))?.key;
  if (linked && linked !== handledLink) {
    setHandledLink(linked);
    if (linkedTab) setSelectedKey(linkedTab);
  }
  // A linked section under "Info" scrolls into view by itself once it has loaded.
  const showTab = useEffectEvent(() => {
    if (linkedTab && linkedTab !== 'eventInfo' && top.current) pinned?.scrollToTopOf(top.current);
  });
  useEffect(() => {
    if (linked) showTab();
  }, [linked]);
  if (!activeTab) return null;
  const minHeight = height - (pinned?.barHeight ?? 0) - TAB_CONTENT_MARGIN;
  const choose = (key: TabKey) => {
    setOpenedKeys((all) => [...new Set([...all, activeTab.key])]);
    setSelectedKey(key);
    if (top.current) pinned?.scrollBackTo(top.current);
  };
  return (
    <View ref={top} collapsable={false}>
      <StickyHeader
        head={<Tabs label="More about this Yolv" items={tabs} value={activeTab.key} onChange={choose} />}
        style={styles.tabs}
      >
        {tabs
          .filter(({ key }) => key === activeTab.key || openedKeys.includes(key))
          .map(({ key }) => {
            const isShown = key === activeTab.key;
            return (
              // Short content gets a minimum height, so that the tab bar stays at the top.
              <View key={slotHostOf(key)} style={isShown ? [styles.content, { minHeight }] : styles.hidden}>
                <Suspendable isSuspended={!isShown}>
                  <SlotRows
                    host={slotHostOf(key)}
                    sectionProps={section}
                    gap={SPACING.lg}
                    mountDistance={linkedTab === key ? MOUNT_ALL_DISTANCE : mountDistance}
                    ownSections={infoSections}
                    gathersUnused={key === 'eventInfo'}
                  />
                  {key === 'eventInfo' && children}
                </Suspendable>
              </View>
            );
          })}
      </StickyHeader>
    </View>
  );
}

const styles = StyleSheet.create({
  tabs: { gap: SPACING.lg },
  content: { gap: SPACING.lg },
  hidden: { display: 'none', pointerEvents: 'none' },
});

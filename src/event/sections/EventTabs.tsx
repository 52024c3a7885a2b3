import { type ReactNode, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { SlotRows } from '../../shell/SlotRows';
import { allSlotsOf, slotsOf } from '../../shell/slots';
import { SPACING } from '../../theme';
import { PinnedPageContext } from '../../ui/pinnedPage';
import { Resting } from '../../ui/Resting';
import { StickyHead } from '../../ui/StickyHead';
import { Tabs } from '../../ui/Tabs';
import { useWindow } from '../../ui/useWindow';
import type { OfPage } from '../useEventPage';

const TABS = [
  { key: 'eventInfo', label: 'Info' },
  { key: 'eventManage', label: '⚙️ Manage' },
  { key: 'eventPolls', label: 'Polls' },
  { key: 'eventPlaylist', label: 'Playlist' },
] as const;

type TabKey = (typeof TABS)[number]['key'];

/** What stands above and below a tab's content while the tabs are at the top of the window. */
const AROUND = 150;
/** Mounts all sections at once: only then is it known how far down the linked one is. */
const WHOLE_PAGE = 100_000;

interface Props extends OfPage {
  /** The page's own sections under "Info". */
  own: Record<string, ReactNode>;
  /** How far below the viewport sections mount. */
  ahead: number;
  /** The end of "Info". */
  children: ReactNode;
}

/** Everything below the first facts, in tabs that stay under the page's bar. */
export function EventTabs({ page, own, ahead, children }: Props) {
  const { section } = page;
  const { linked } = section;
  const [chosen, setChosen] = useState<TabKey>('eventInfo');
  const [opened, setOpened] = useState<readonly TabKey[]>([]);
  const [followed, setFollowed] = useState(linked);
  const now = useMinute();
  const { height } = useWindow();
  const pinned = use(PinnedPageContext);
  const top = useRef<ViewInstance>(null);
  const hostOf = (key: TabKey) => (key === 'eventInfo' && section.isOver ? 'eventInfoAfter' : key);
  const tabs = TABS.filter(
    ({ key }) =>
      (key !== 'eventManage' || section.rights.isCoHost || section.rights.canScan) &&
      slotsOf(hostOf(key), section, now).length > 0,
  );
  // A co-host who was removed sees the first tab again.
  const shown = tabs.find(({ key }) => key === chosen) ?? tabs[0];
  const linkedTab =
    linked && tabs.find(({ key }) => allSlotsOf(hostOf(key)).some((row) => row.key === linked.key))?.key;
  if (linked && linked !== followed) {
    setFollowed(linked);
    if (linkedTab) setChosen(linkedTab);
  }
  // A linked section under "Info" scrolls to itself once it has loaded.
  const showTab = useEffectEvent(() => {
    if (linkedTab && linkedTab !== 'eventInfo' && top.current) pinned?.toTop(top.current);
  });
  useEffect(() => {
    if (linked) showTab();
  }, [linked]);
  if (!shown) return null;
  const minHeight = height - (pinned?.foot ?? 0) - AROUND;
  const choose = (key: TabKey) => {
    setOpened((all) => [...new Set([...all, shown.key])]);
    setChosen(key);
    if (top.current) pinned?.backTo(top.current);
  };
  return (
    <View ref={top} collapsable={false}>
      <StickyHead
        head={<Tabs label="More about this Yolv" items={tabs} value={shown.key} onChange={choose} />}
        style={styles.tabs}
      >
        {tabs
          .filter(({ key }) => key === shown.key || opened.includes(key))
          .map(({ key }) => {
            const isShown = key === shown.key;
            return (
              // A short tab keeps the page long enough for the tabs to stay at the top.
              <View key={hostOf(key)} style={isShown ? [styles.content, { minHeight }] : styles.hidden}>
                <Resting on={!isShown}>
                  <SlotRows
                    host={hostOf(key)}
                    given={section}
                    gap={SPACING.lg}
                    ahead={linkedTab === key ? WHOLE_PAGE : ahead}
                    own={own}
                    gathersUnused={key === 'eventInfo'}
                  />
                  {key === 'eventInfo' && children}
                </Resting>
              </View>
            );
          })}
      </StickyHead>
    </View>
  );
}

const styles = StyleSheet.create({
  tabs: { gap: SPACING.lg },
  content: { gap: SPACING.lg },
  hidden: { display: 'none', pointerEvents: 'none' },
});

/*
 * Switches between eight kinds of the user's own content. The chosen key lives in local state, the
 * tab bar changes it, and the matching panel is drawn below with the same slot props. Only that
 * panel is mounted, so whatever a panel holds in its own state is gone after a switch to another
 * tab.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, ROW_GAP } from '../../theme';
import { useColumnWidth } from '../../ui/Column';
import { ScrollableTabs } from '../../ui/ScrollableTabs';
import { OwnActivity } from './OwnActivity';
import { OwnEventList } from './OwnEventList';
import { OwnGallery } from './OwnGallery';
import { OwnPassport } from './OwnPassport';
import { PostedEvents } from './PostedEvents';

/**
 * The order here is the order in the bar. The const assertion keeps the keys as literals, from
 * which the ContentTab type is built. A new entry also needs its own line in the JSX below, or its
 * tab opens onto nothing.
 */
const TABS = [
  { key: 'zuzez', label: 'My Zuzez', icon: 'calendar' },
  { key: 'saved', label: 'Saved', icon: 'bookmark' },
  { key: 'vibed', label: 'Vibed', icon: 'zap' },
  { key: 'passport', label: 'Passport', icon: 'award' },
  { key: 'following', label: 'Following', icon: 'bell' },
  { key: 'cohost', label: 'Co-Host', icon: 'users' },
  { key: 'activity', label: 'Activity', icon: 'activity' },
  { key: 'gallery', label: 'Gallery', icon: 'image' },
] as const;

/** From this width all tabs fit side by side, without icons. */
const ALL_TABS_MIN_WIDTH = 600;

type ContentTab = (typeof TABS)[number]['key'];

/** The user's own content, one tab per type. */
export default function ContentTabs(slotProps: ProfileSlotProps) {
  const [tab, setTab] = useState<ContentTab>('zuzez');
  // A column of 599 keeps the icons; from 600 on the items are rebuilt with key and label alone.
  const items = useColumnWidth() < ALL_TABS_MIN_WIDTH ? TABS : TABS.map(({ key, label }) => ({ key, label }));
  return (
    <View style={{ gap: ROW_GAP }}>
      <ScrollableTabs label="What is yours" items={items} value={tab} onChange={setTab} bleed={GUTTER} />
      {tab === 'zuzez' && <PostedEvents {...slotProps} />}
      {tab === 'saved' && <OwnEventList key={tab} kind="saved" {...slotProps} />}
      {tab === 'vibed' && <OwnEventList key={tab} kind="vibed" {...slotProps} />}
      {tab === 'passport' && <OwnPassport {...slotProps} />}
      {tab === 'following' && <OwnEventList key={tab} kind="followed" {...slotProps} />}
      {tab === 'cohost' && <OwnEventList key={tab} kind="coHosted" {...slotProps} />}
      {tab === 'activity' && <OwnActivity {...slotProps} />}
      {tab === 'gallery' && <OwnGallery {...slotProps} />}
    </View>
  );
}

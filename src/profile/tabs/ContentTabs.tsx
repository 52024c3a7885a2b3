import { useState } from 'react';
import { View } from 'react-native';
import type { OwnSection } from '../../shell/slots';
import { GUTTER, ROW_GAP } from '../../theme';
import { useColumn } from '../../ui/Column';
import { TabStrip } from '../../ui/TabStrip';
import { Activity } from './Activity';
import { Gallery } from './Gallery';
import { KeptEvents } from './KeptEvents';
import { Passport } from './Passport';
import { PostedEvents } from './PostedEvents';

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

/** From this width on all of them stand side by side, by their names alone. */
const ALL_FROM = 600;

type Tab = (typeof TABS)[number]['key'];

/** What is the person's own, a tab for each kind. */
export default function ContentTabs(given: OwnSection) {
  const [tab, setTab] = useState<Tab>('zuzez');
  const items = useColumn() < ALL_FROM ? TABS : TABS.map(({ key, label }) => ({ key, label }));
  return (
    <View style={{ gap: ROW_GAP }}>
      <TabStrip label="What is yours" items={items} value={tab} onChange={setTab} bleed={GUTTER} />
      {tab === 'zuzez' && <PostedEvents {...given} />}
      {tab === 'saved' && <KeptEvents key={tab} kind="saved" {...given} />}
      {tab === 'vibed' && <KeptEvents key={tab} kind="vibed" {...given} />}
      {tab === 'passport' && <Passport {...given} />}
      {tab === 'following' && <KeptEvents key={tab} kind="followed" {...given} />}
      {tab === 'cohost' && <KeptEvents key={tab} kind="coHosted" {...given} />}
      {tab === 'activity' && <Activity {...given} />}
      {tab === 'gallery' && <Gallery {...given} />}
    </View>
  );
}

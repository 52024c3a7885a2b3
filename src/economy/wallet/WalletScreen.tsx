import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { feature } from '../../core/settings/features';
import { CAN_PULL } from '../../device/pull';
import type { DoorProps } from '../../shell/doors';
import { MembersOnly } from '../../shell/MembersOnly';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, PAGE_END, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Resting } from '../../ui/Resting';
import { TabStrip } from '../../ui/TabStrip';
import { BalanceCard } from './BalanceCard';
import { Earnings } from './Earnings';
import { Gigs } from './Gigs';
import { Movements } from './Movements';
import { useWallet } from './useWallet';

const TABS = [
  { key: 'gigs', label: 'Gigs', icon: 'briefcase', Page: Gigs },
  { key: 'xp', label: 'XP Ledger', icon: 'zap', Page: Movements },
  { key: 'gifting', label: 'Gifting & Earnings', icon: 'gift', Page: Earnings },
] as const;
type Tab = (typeof TABS)[number]['key'];

/** Everything of the signed-in person that counts like money. */
export default function WalletScreen({ onClose }: DoorProps<'wallet'>) {
  const userId = useAuth().user?.id;
  if (userId) return <Wallet userId={userId} onClose={onClose} />;
  return (
    <Sheet kind="full" title="Movement Wallet" onClose={onClose}>
      <MembersOnly icon="wallet-outline" material />
    </Sheet>
  );
}

function Wallet({ userId, onClose }: { userId: string; onClose: () => void }) {
  const { refreshProfile } = useAuth();
  const wallet = useWallet(userId);
  const [tab, setTab] = useState<Tab>('gigs');
  // What was done since the app was opened has moved the score, and so has a job that is released meanwhile.
  const renewScore = useEffectEvent(refreshProfile);
  useEffect(() => void renewScore(), [wallet.changes]);
  const tabs = TABS.filter(({ key }) => key !== 'gifting' || feature('gifting'));
  const [visited, setVisited] = useState<readonly Tab[]>(['gigs']);
  const open = (next: Tab) => {
    setTab(next);
    if (!visited.includes(next)) setVisited([...visited, next]);
  };
  const isReading = wallet.bookings.state === 'loading';
  const refresh = () => {
    wallet.refresh();
    void refreshProfile();
  };
  return (
    <Sheet
      kind="full"
      title="Movement Wallet"
      scroll={false}
      padded={false}
      onClose={onClose}
      actions={
        <IconButton
          kind="plain"
          icon="refresh-cw"
          label="Refresh"
          busy={isReading && !!wallet.bookings.value}
          onPress={refresh}
        />
      }
    >
      <ScrollView
        contentContainerStyle={styles.page}
        refreshControl={
          CAN_PULL ? (
            <PullToRefresh refreshing={isReading && !!wallet.bookings.value} onRefresh={refresh} />
          ) : undefined
        }
      >
        <Column style={styles.column}>
          <BalanceCard wallet={wallet} />
          <TabStrip items={tabs} value={tab} label="Wallet" bleed={GUTTER} onChange={open} />
          {tabs.map(
            ({ key, Page }) =>
              visited.includes(key) && (
                <Resting key={key} on={key !== tab}>
                  <Page wallet={wallet} />
                </Resting>
              ),
          )}
        </Column>
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { paddingTop: SPACING.xs, paddingBottom: PAGE_END },
  column: { gap: GUTTER, paddingHorizontal: GUTTER },
});

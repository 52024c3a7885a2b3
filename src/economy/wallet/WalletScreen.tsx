/*
 * Full-screen wallet with a balance card on top and one tab each for bookings, score and earnings.
 * A signed-out visitor gets a members-only notice instead. One wallet object is created for the
 * user and passed to the card and all tab pages, so they work on the same data. Pages are first
 * rendered when their tab is opened and then stay in the tree, marked as suspended while another
 * tab is shown.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { feature } from '../../core/settings/features';
import { HAS_PULL_TO_REFRESH } from '../../device/pullToRefresh';
import { MembersOnly } from '../../shell/MembersOnly';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, PAGE_BOTTOM_SPACE, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScrollableTabs } from '../../ui/ScrollableTabs';
import { Suspendable } from '../../ui/Suspendable';
import { BalanceCard } from './BalanceCard';
import { ScoreTransactions } from './ScoreTransactions';
import { useWallet } from './useWallet';
import { WalletBalances } from './WalletBalances';
import { WalletBookings } from './WalletBookings';

/**
 * The order here is the order of the tabs. as const keeps the keys as literals, from which
 * WalletTab is derived, so a new entry extends the type by itself.
 */
const TABS = [
  { key: 'bookings', label: 'Bookings', icon: 'briefcase', Page: WalletBookings },
  { key: 'xp', label: 'XP Ledger', icon: 'zap', Page: ScoreTransactions },
  { key: 'gifting', label: 'Gifting & Earnings', icon: 'gift', Page: WalletBalances },
] as const;
type WalletTab = (typeof TABS)[number]['key'];

/** Scores, coins, diamonds, bookings and transactions of the signed-in user. */
export default function WalletScreen({ onClose }: ScreenProps<'wallet'>) {
  const userId = useAuth().user?.id;
  // The content is a component of its own so that useWallet runs with a definite user id and not
  // behind a condition, which React's rules for hooks forbid.
  if (userId) return <WalletContent userId={userId} onClose={onClose} />;
  return (
    <Sheet kind="full" title="Movement Wallet" onClose={onClose}>
      <MembersOnly icon="wallet-outline" material />
    </Sheet>
  );
}

function WalletContent({ userId, onClose }: { userId: string; onClose: () => void }) {
  const { refreshProfile } = useAuth();
  const wallet = useWallet(userId);
  const [tab, setTab] = useState<WalletTab>('bookings');
  // Refresh the profile: the score changes through actions in the app and completed jobs.
  const refreshScore = useEffectEvent(refreshProfile);
  useEffect(() => void refreshScore(), [wallet.changes]);
  // Only the gifting tab depends on a feature switch; the starting tab, bookings, is always among
  // the results.
  const tabs = TABS.filter(({ key }) => key !== 'gifting' || feature('gifting'));
  // Keeps the pages that were opened at least once. Opening the ledger turns ['bookings'] into
  // ['bookings', 'xp'], while the earnings page, with its own reads, is not mounted until someone
  // selects it.
  const [visited, setVisited] = useState<readonly WalletTab[]>(['bookings']);
  const open = (next: WalletTab) => {
    setTab(next);
    if (!visited.includes(next)) setVisited([...visited, next]);
  };
  // The bookings read stands for the whole wallet in both refresh indicators. They also require a
  // value, so the first load shows no spinner there and leaves that to the list.
  const isReading = wallet.bookings.state === 'loading';
  // Refreshes the profile along with the wallet, as the profile is loaded through useAuth and not
  // through useWallet.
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
          HAS_PULL_TO_REFRESH ? (
            <PullToRefresh refreshing={isReading && !!wallet.bookings.value} onRefresh={refresh} />
          ) : undefined
        }
      >
        <Column style={styles.column}>
          <BalanceCard wallet={wallet} />
          <ScrollableTabs items={tabs} value={tab} label="Wallet" bleed={GUTTER} onChange={open} />
          {tabs.map(
            ({ key, Page }) =>
              visited.includes(key) && (
                <Suspendable key={key} isSuspended={key !== tab}>
                  <Page wallet={wallet} />
                </Suspendable>
              ),
          )}
        </Column>
      </ScrollView>
    </Sheet>
  );
}

/**
 * The side padding of the column equals the bleed given to ScrollableTabs, so the two have to
 * change together.
 */
const styles = StyleSheet.create({
  page: { paddingTop: SPACING.xs, paddingBottom: PAGE_BOTTOM_SPACE },
  column: { gap: GUTTER, paddingHorizontal: GUTTER },
});

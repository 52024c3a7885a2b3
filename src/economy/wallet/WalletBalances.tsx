/*
 * Shows what the user holds in coins and diamonds, offers the top-up and the cash-out, and lists
 * former payout requests. The balances are read first, and a revision of their cache entry goes
 * into the key of the history read, so both follow the same changes. Each read reports errors and
 * retries by itself. The dialog opened here works with the diamond count of the balance read.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { MonetizationService } from '../../data/economy/monetizationService';
import { useBalances } from '../../data/economy/useBalances';
import { queryKey } from '../../data/kit/cacheKeys';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { useResumeCount } from '../../ui/useResumeCount';
import { openCoinShop } from '../openCoinShop';
import { CashOutDialog } from './CashOutDialog';
import { diamondValueText } from './diamondValue';
import { TransactionRow } from './TransactionRow';
import type { WalletSectionProps } from './useWallet';

/**
 * Shared by the diamond card, its button and the payout rows, so that they are recognized as one
 * kind of value.
 */
const PINK = '#ff00a0';

/** Bought coins, earned diamonds and payouts. */
export function WalletBalances({ wallet }: WalletSectionProps) {
  const colors = useColors();
  const money = useCurrency().format;
  const isOffline = useIsOffline();
  // Decides whether CashOutDialog exists at all. Closing unmounts it, which discards the typed
  // amount.
  const [isAsking, setAsking] = useState(false);
  const { userId, refreshKey } = wallet;
  const balances = useBalances(userId, refreshKey);
  // Uses the same user id as the balance read above, so the revision belongs to this user's
  // balances.
  const balanceRevision = useCacheRevision(queryKey('balances', userId));
  // Refetch when the app resumes: a payout may have been completed or refunded.
  const returns = useResumeCount();
  // The key is one string made of three parts, and a new value in any part makes it a new key.
  // Leaving one out would keep the old history on screen after that kind of change.
  const cashouts = useRead(
    userId,
    () => MonetizationService.getCashoutHistory(userId),
    [refreshKey, balanceRevision, returns].join(' '),
  );
  // balances.value is undefined until a read succeeds. The default of 0 then makes diamonds <= 0
  // true and blocks the cash-out, and coins has no default so that its card can show '…'. Because
  // 0 is also a real balance, the diamond texts check balances.value itself. A balance of 99.96 is
  // displayed as 100.0, yet the dialog compares against 99.96.
  const { coins, diamonds = 0 } = balances.value ?? {};
  // Typed as a plain string record because the status is used as an open key: one that is not
  // listed gives undefined, and the row then takes colors.muted.
  const statusColors: Record<string, string> = {
    pending: colors.warning,
    processing: colors.info,
    completed: colors.success,
    failed: colors.danger,
  };
  return (
    <View style={styles.page}>
      <Text variant="over">Virtual wallet & earnings</Text>
      {balances.state === 'error' && (
        <InlineError title="Your balances could not be loaded" onRetry={balances.reload} />
      )}
      <View style={styles.cards}>
        <BalanceRow
          icon="database"
          title="Voru Coins"
          value={coins === undefined ? '…' : groupThousands(coins)}
          detail="Used to send virtual gifts to hosts"
        >
          <Button
            kind="soft"
            label="TOP UP"
            onPress={() => openCoinShop(userId, 'Could not open web payment portal.')}
          />
        </BalanceRow>
        <BalanceRow
          icon="diamond-stone"
          color={PINK}
          title="Diamonds Earned"
          value={balances.value ? diamonds.toFixed(1) : '…'}
          detail={`Est. Value: ${balances.value ? diamondValueText(diamonds, money) : '…'}`}
        >
          <Button
            kind="soft"
            color={PINK}
            label="CASH OUT"
            disabled={diamonds <= 0 || isOffline}
            onPress={() => setAsking(true)}
          />
        </BalanceRow>
      </View>
      {isOffline && <Text variant="caption">You need a connection to move coins and diamonds.</Text>}
      <Text variant="over">Cashout history</Text>
      <ListStates
        state={cashouts.state}
        label="Your cash-outs are"
        onRetry={cashouts.reload}
        empty={<EmptyState icon="list" title="No cashout requests yet" />}
      >
        {cashouts.value?.map(({ id, created_at, diamond_amount, fiat_amount, status }) => (
          <TransactionRow
            key={id}
            icon="arrow-up-right"
            color={PINK}
            title="Withdrawal"
            at={created_at}
            detail={`${diamond_amount} Diamonds`}
            amount={money(fiat_amount)}
            status={{ text: status, color: statusColors[status] ?? colors.muted }}
          />
        ))}
      </ListStates>
      {isAsking && <CashOutDialog userId={userId} diamonds={diamonds} onClose={() => setAsking(false)} />}
    </View>
  );
}

interface BalanceRowProps {
  icon: string;
  /**
   * Also selects the icon set: a card with a color passes material to Icon, one without does not.
   * Adding a color to the coin card would change how 'database' is looked up.
   */
  color?: string;
  title: string;
  value: string;
  detail: string;
  children: ReactNode;
}

/**
 * Presents one balance with its caption and puts the children, here the action button, below.
 * Values arrive as finished text, so the '…' for a pending read is the caller's choice.
 */
function BalanceRow({ icon, color, title, value, detail, children }: BalanceRowProps) {
  const colors = useColors();
  return (
    <GlassView style={styles.card}>
      <Text variant="over">{title}</Text>
      <View style={styles.figure}>
        <Icon name={icon} material={!!color} size={20} color={color ? colors.ink(color) : 'primaryInk'} />
        <Text variant="title" numberOfLines={1} style={styles.value}>
          {value}
        </Text>
      </View>
      <Text variant="caption" style={styles.detail}>
        {detail}
      </Text>
      {children}
    </GlassView>
  );
}

/**
 * Cards grow equally but not below 150, so a narrow screen puts them under each other instead of
 * squeezing them. flexGrow on the detail takes up the spare height and pushes the button to the
 * lower edge.
 */
const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  cards: { flexDirection: 'row', flexWrap: 'wrap', gap: ROW_GAP },
  card: { flex: 1, minWidth: 150, padding: SPACING.md, gap: SPACING.sm },
  figure: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  value: { flex: 1, fontVariant: ['tabular-nums'] },
  detail: { flexGrow: 1 },
});

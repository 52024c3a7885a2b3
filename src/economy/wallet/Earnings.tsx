/*
 * Wallet section with the coin and diamond balances, the actions on them and the list of past
 * cash-outs. Balances and history are two separate reads, each with its own error and retry. The
 * key of the history read includes a marker for the cached balances, which links the two. The
 * cash-out dialog is mounted from here and gets the diamond count of the current balance read.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { MonetizationService } from '../../data/economy/monetizationService';
import { useBalances } from '../../data/economy/useBalances';
import { keyOf } from '../../data/kit/cacheKeys';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { useReturns } from '../../ui/useReturns';
import { openTopUp } from '../openTopUp';
import { CashOut } from './CashOut';
import { worthOf } from './diamonds';
import { LedgerRow } from './LedgerRow';
import type { OfWallet } from './useWallet';

/**
 * Marks what belongs to diamonds: their card, its button and the withdrawal rows.
 */
const PINK = '#ff00a0';

/** Bought coins, earned diamonds, and what was paid out of these. */
export function Earnings({ wallet }: OfWallet) {
  const roles = useRoles();
  const money = useCurrency().format;
  const isOffline = useIsOffline();
  // CashOut is mounted only while this is true, so each opening starts with an empty field and
  // runs its check for an earlier request again.
  const [isAsking, setAsking] = useState(false);
  const { userId, turn } = wallet;
  const balances = useBalances(userId, turn);
  const paid = useOutdated(keyOf('balances', userId));
  // One may have been paid out, or given back, meanwhile.
  const returns = useReturns();
  // The third argument joins three values, so a change in any one of them gives a different key.
  // The space keeps the parts apart: 1 and 12 would otherwise read the same as 11 and 2.
  const cashouts = useRead(
    userId,
    () => MonetizationService.getCashoutHistory(userId),
    [turn, paid, returns].join(' '),
  );
  // Without a loaded value, diamonds falls back to 0, which keeps CASH OUT disabled, while coins
  // stays undefined and shows as '…'. The cards therefore test balances.value before printing
  // diamonds, or a pending read would look like a balance of 0.0. The card rounds to one decimal,
  // but CashOut receives the unrounded number.
  const { coins, diamonds = 0 } = balances.value ?? {};
  // Keyed by the status text of a cash-out. The rows fall back to roles.muted for a status that
  // has no entry here, so a new one still renders.
  const colors: Record<string, string> = {
    pending: roles.warning,
    processing: roles.info,
    completed: roles.success,
    failed: roles.danger,
  };
  return (
    <View style={styles.page}>
      <Text variant="over">Virtual wallet & earnings</Text>
      {balances.state === 'error' && (
        <InlineError title="Your balances could not be loaded" onRetry={balances.reload} />
      )}
      <View style={styles.cards}>
        <Balance
          icon="database"
          title="Voru Coins"
          value={coins === undefined ? '…' : grouped(coins)}
          detail="Used to send virtual gifts to hosts"
        >
          <Button
            kind="soft"
            label="TOP UP"
            onPress={() => openTopUp(userId, 'Could not open web payment portal.')}
          />
        </Balance>
        <Balance
          icon="diamond-stone"
          color={PINK}
          title="Diamonds Earned"
          value={balances.value ? diamonds.toFixed(1) : '…'}
          detail={`Est. Value: ${balances.value ? worthOf(diamonds, money) : '…'}`}
        >
          <Button
            kind="soft"
            color={PINK}
            label="CASH OUT"
            disabled={diamonds <= 0 || isOffline}
            onPress={() => setAsking(true)}
          />
        </Balance>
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
          <LedgerRow
            key={id}
            icon="arrow-up-right"
            color={PINK}
            title="Withdrawal"
            at={created_at}
            detail={`${diamond_amount} Diamonds`}
            amount={money(fiat_amount)}
            status={{ text: status, color: colors[status] ?? roles.muted }}
          />
        ))}
      </ListStates>
      {isAsking && <CashOut userId={userId} diamonds={diamonds} onClose={() => setAsking(false)} />}
    </View>
  );
}

interface BalanceProps {
  icon: string;
  /**
   * Does more than tint: when set, the icon is also looked up with the material flag, so icon and
   * color have to be chosen together.
   */
  color?: string;
  title: string;
  value: string;
  detail: string;
  children: ReactNode;
}

/**
 * Lays out one balance card from text that is already formatted; the children are its action
 * button. Without a color, the icon uses 'primaryInk' and the default icon set.
 */
function Balance({ icon, color, title, value, detail, children }: BalanceProps) {
  const roles = useRoles();
  return (
    <GlassView style={styles.card}>
      <Text variant="over">{title}</Text>
      <View style={styles.figure}>
        <Icon name={icon} material={!!color} size={20} color={color ? roles.ink(color) : 'primaryInk'} />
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
 * Two cards share a row when it offers at least 300 plus ROW_GAP, as each needs 150; below that
 * the second wraps. The detail text grows to fill the card, which keeps the buttons level at the
 * bottom when one card has more text. Tabular figures keep digits equally wide.
 */
const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  cards: { flexDirection: 'row', flexWrap: 'wrap', gap: ROW_GAP },
  card: { flex: 1, minWidth: 150, padding: SPACING.md, gap: SPACING.sm },
  figure: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  value: { flex: 1, fontVariant: ['tabular-nums'] },
  detail: { flexGrow: 1 },
});

/*
 * Shows the wallet's score movements as rows, turning each direction into a sign, an icon and a
 * color.
 */
import { View } from 'react-native';
import { useColors } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { TransactionRow } from './TransactionRow';
import type { WalletSectionProps } from './useWallet';

/** Earned and burnt points of the Voru Score. */
export function ScoreTransactions({ wallet }: WalletSectionProps) {
  const colors = useColors();
  const { state, value, reload } = wallet.movements;
  return (
    <View>
      <Text variant="over">Vibe-equity ledger</Text>
      <ListStates
        state={state}
        label="Your ledger is"
        onRetry={reload}
        empty={<EmptyState icon="activity" title="No economy activity yet" />}
      >
        {value?.map(({ id, amount, direction, reason, created_at }) => {
          // Any direction other than 'credit' is drawn as a debit. The sign comes from here, not
          // from the number: an amount of 12 gives '+ 12.0 VE' for a credit and '- 12.0 VE'
          // otherwise. The leading '+' also matters to TransactionRow, which colors the amount by
          // it. Number() lets amount arrive as text.
          const isCredit = direction === 'credit';
          return (
            <TransactionRow
              key={id}
              icon={isCredit ? 'arrow-down-left' : 'arrow-up-right'}
              color={isCredit ? colors.success : colors.danger}
              title={reason}
              at={created_at}
              amount={`${isCredit ? '+' : '-'} ${Number(amount).toFixed(1)} VE`}
            />
          );
        })}
      </ListStates>
    </View>
  );
}

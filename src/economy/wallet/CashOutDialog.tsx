/*
 * Dialog for requesting a payout of diamonds. The typed text is the single source: each render
 * derives the number from it, and the number feeds the preview, the limit checks and the request.
 * A request passes the minimum check, the balance check and the busy guard in that order before it
 * reaches the service. Pending cash-outs are confirmed on opening and once more when the entered
 * number exceeds the balance.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { normalizeAmount } from '../../core/money/amount';
import { showToast } from '../../core/toast';
import { MonetizationService } from '../../data/economy/monetizationService';
import { confirmPendingPayments } from '../../data/economy/payOnce';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { diamondValueText, MIN_CASHOUT_DIAMONDS } from './diamondValue';

interface Props {
  userId: string;
  diamonds: number;
  onClose: () => void;
}

/** Checks whether an earlier cash-out was stored although its response was lost, and tells the user. */
async function confirmLastCashout(userId: string) {
  // Resolves to the outcome as well as showing the toast, so that submit can tell whether the user
  // has already been given an explanation.
  const wasPaid = await confirmPendingPayments(userId, 'cashout');
  if (wasPaid) showToast('Your last request was sent. You can find it in the history.');
  return wasPaid;
}

/** Requests a payout of diamonds in rand. */
export function CashOutDialog({ userId, diamonds, onClose }: Props) {
  const isOffline = useIsOffline();
  const money = useCurrency().format;
  const [amountText, setAmountText] = useState('');
  const [isSending, startSending, endSending] = useBusy();
  // Text made of spaces counts as empty and gives NaN, not the 0 that Number('') returns. That
  // keeps the "You will receive" line away until something is typed.
  const amount = amountText.trim() ? Number(normalizeAmount(amountText)) : Number.NaN;

  useEffect(() => void confirmLastCashout(userId), [userId]);

  async function submit() {
    // Unparsable text ends here too: NaN >= MIN_CASHOUT_DIAMONDS is false, and the negation turns
    // that into a refusal.
    if (!(amount >= MIN_CASHOUT_DIAMONDS)) return showToast('Minimum cash out is 100 diamonds.', 'warning');
    // The balance comes from the parent and can be behind. For 300 typed against 120 diamonds, the
    // pending request is confirmed first, and the balance warning appears only if there was none.
    // Both paths return without sending.
    if (amount > diamonds) {
      // An unconfirmed request may have used the diamonds.
      if (!(await confirmLastCashout(userId))) showToast('Insufficient diamond balance.', 'warning');
      return;
    }
    if (!startSending()) return;
    const result = await MonetizationService.requestCashout(userId, amount);
    // Released before the result is examined, so a refused request leaves the button usable for
    // another try.
    endSending();
    if (!result.success) return showToast(result.error || 'Failed to submit request.', 'error');
    showToast(`Cashout request submitted: ${money(result.fiatAmount)}`, 'success');
    // Closing is tied to success; after an error the dialog keeps the typed number.
    onClose();
  }

  return (
    <Sheet kind="dialog" title="Request Cash Out" closeOnBackdrop={!amountText} onClose={onClose}>
      <View style={styles.form}>
        <Text variant="cardBody" color="muted">
          {`Enter the number of diamonds you want to convert to ZAR. Min withdrawal is ${MIN_CASHOUT_DIAMONDS} diamonds (${diamondValueText(MIN_CASHOUT_DIAMONDS, money)}).`}
        </Text>
        <TextField
          hideLabel
          label="Diamonds"
          placeholder="0"
          inputMode="decimal"
          value={amountText}
          onChangeText={setAmountText}
          onSubmitEditing={() => void submit()}
        />
        {amount >= 0 && <Text variant="row">{`You will receive: ${diamondValueText(amount, money)}`}</Text>}
        {isOffline && <Text variant="caption">You need a connection for this.</Text>}
        <Button label="Submit Request" busy={isSending} disabled={isOffline} onPress={() => void submit()} />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ form: { gap: SPACING.md } });

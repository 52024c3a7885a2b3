/*
 * Dialog that turns a typed number of diamonds into a cash-out request. The text is parsed into
 * one number on each render, and both the preview and the submit step work from it. Submitting
 * checks the minimum first, then the balance handed in by the parent, and only then calls the
 * service. An earlier request of the same user is settled when the dialog opens and again when the
 * balance looks too small.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { plainAmount } from '../../core/money/amount';
import { tell } from '../../core/tell';
import { MonetizationService } from '../../data/economy/monetizationService';
import { settlePayments } from '../../data/economy/payOnce';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { LEAST_CASHOUT, worthOf } from './diamonds';

interface Props {
  userId: string;
  diamonds: number;
  onClose: () => void;
}

/** Whether one had arrived without an answer: whoever asked hears so. */
async function findLast(userId: string) {
  const wasMade = await settlePayments(userId, 'cashout');
  if (wasMade) tell('Your last request did arrive: it stands in the history.');
  return wasMade;
}

/** Asks how many diamonds become rand. */
export function CashOut({ userId, diamonds, onClose }: Props) {
  const isOffline = useIsOffline();
  const money = useCurrency().format;
  const [typed, setTyped] = useState('');
  const [isSending, startSending, endSending] = useBusy();
  // Blank text becomes NaN, since Number('') would give 0 and show a preview although nothing was
  // typed. NaN fails every comparison, so the preview stays hidden and submit refuses it.
  const amount = typed.trim() ? Number(plainAmount(typed)) : Number.NaN;

  // void drops the promise, because React takes whatever an effect returns for its cleanup
  // function.
  useEffect(() => void findLast(userId), [userId]);

  async function submit() {
    // The negated >= also catches NaN, which a plain amount < LEAST_CASHOUT would let through.
    if (!(amount >= LEAST_CASHOUT)) return tell('Minimum cash out is 100 diamonds.', 'warning');
    // With 180 diamonds and 250 typed, findLast runs first. If it finds an earlier request, its
    // own message explains the lower balance and the warning is left out; nothing is sent either
    // way.
    if (amount > diamonds) {
      // It may have taken them.
      if (!(await findLast(userId))) tell('Insufficient diamond balance.', 'warning');
      return;
    }
    // The keyboard's submit key calls this as well as the button, so a false result here has to
    // end the call before a request goes out.
    if (!startSending()) return;
    const answer = await MonetizationService.requestCashout(userId, amount);
    endSending();
    if (!answer.success) return tell(answer.error || 'Failed to submit request.', 'error');
    tell(`Cashout request submitted: ${money(answer.fiatAmount)}`, 'success');
    onClose();
  }

  return (
    <Sheet kind="dialog" title="Request Cash Out" closeOnVeil={!typed} onClose={onClose}>
      <View style={styles.form}>
        <Text variant="cardBody" color="muted">
          {`Enter the number of diamonds you want to convert to ZAR. Min withdrawal is ${LEAST_CASHOUT} diamonds (${worthOf(LEAST_CASHOUT, money)}).`}
        </Text>
        <TextField
          hideLabel
          label="Diamonds"
          placeholder="0"
          inputMode="decimal"
          value={typed}
          onChangeText={setTyped}
          onSubmitEditing={() => void submit()}
        />
        {amount >= 0 && <Text variant="row">{`You will receive: ${worthOf(amount, money)}`}</Text>}
        {isOffline && <Text variant="caption">You need a connection for this.</Text>}
        <Button label="Submit Request" busy={isSending} disabled={isOffline} onPress={() => void submit()} />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ form: { gap: SPACING.md } });

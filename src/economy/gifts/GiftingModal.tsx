/*
 * Shows the gift shop in a sheet, or a sign-in button to visitors without an account. GiftPicker
 * takes gifts, coins, selection and sending from useSendGift and only renders them. The two reads
 * fail separately: a failed balance shows its retry in the footer, while failed gifts show theirs
 * in the list. A successful gift closes the sheet, and a failed one leaves it open for another
 * try.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { useIsOffline } from '../../device/network/useIsOffline';
import { openSignIn, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { arrowKeyNavigation } from '../../ui/rovingFocus';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { openCoinShop } from '../openCoinShop';
import { GiftCell } from './GiftCell';
import { useSendGift } from './useSendGift';

/** Sends a gift to an event's host, paid with bought coins. */
export default function GiftingModal({ host, eventId, onClose }: ScreenProps<'gift'>) {
  const userId = useAuth().user?.id;
  const title = `Send Gift to @${host.username || 'Host'}`;
  // The picker is a component of its own so that its hooks, which need a user ID, don't run for
  // visitors who aren't signed in.
  if (userId)
    return <GiftPicker userId={userId} title={title} host={host} eventId={eventId} onClose={onClose} />;
  return (
    <Sheet title={title} onClose={onClose}>
      <Button label="Sign in" onPress={() => openSignIn()} />
    </Sheet>
  );
}

type GiftPickerProps = ScreenProps<'gift'> & { userId: string; title: string };

function GiftPicker({ userId, title, host, eventId, onClose }: GiftPickerProps) {
  const isOffline = useIsOffline();
  // Until the user picks a gift, `selected` is the first one in the list. It is undefined while
  // the list is missing or empty, and then the button reads 'Send Gift' and stays disabled.
  const { gifts, balances, selected, select, isSending, send } = useSendGift({
    userId,
    hostId: host.id,
    eventId,
    onSent: onClose,
  });
  // The send button also waits for the balance, because `send` does nothing without it. Too few
  // coins don't disable the button: `send` first checks whether an earlier gift went through and
  // otherwise points to 'Top Up'. Comparing gifts with `===` works because `selected` comes from
  // the same array as the cells.
  return (
    <Sheet
      title={title}
      maxHeight={0.7}
      onClose={onClose}
      footer={
        <View style={styles.foot}>
          {balances.state === 'error' ? (
            <InlineError title="Your coins could not be loaded" onRetry={balances.reload} />
          ) : (
            <View style={styles.line}>
              <Text variant="caption">Your Coins:</Text>
              <Icon name="database" size={16} color="primaryInk" />
              <Text variant="number" style={styles.coins}>
                {balances.value ? groupThousands(balances.value.coins) : '…'}
              </Text>
              <Button
                kind="ghost"
                label="Top Up"
                icon="chevron-right"
                iconAt="end"
                haptic="medium"
                onPress={() => openCoinShop(userId, 'Could not open payment portal.')}
              />
            </View>
          )}
          {isOffline && <Text variant="caption">You need a connection for this.</Text>}
          <Button
            icon="send"
            label={selected ? `Send ${selected.name}` : 'Send Gift'}
            busy={isSending}
            disabled={!selected || !balances.value || isOffline}
            onPress={() => void send()}
          />
        </View>
      }
    >
      <ListStates
        state={gifts.state}
        label="The gift shop is"
        onRetry={gifts.reload}
        empty="There are no gifts at the moment."
        skeleton={<LoadingGifts />}
      >
        {!!gifts.value?.length && (
          <View role="radiogroup" aria-label="Gifts" {...arrowKeyNavigation} style={styles.grid}>
            {gifts.value.map((gift) => (
              <GiftCell
                key={gift.id}
                gift={gift}
                selected={gift === selected}
                onPress={() => select(gift.id)}
              />
            ))}
          </View>
        )}
      </ListStates>
    </Sheet>
  );
}

/**
 * Three placeholders stand for the first row of gifts. Their indexes can serve as keys because the
 * list never changes.
 */
const LoadingGifts = () => (
  <View style={styles.grid}>
    <Text variant="caption" style={styles.whole}>
      Loading gift vault...
    </Text>
    {['30%', '30%', '30%'].map((width, index) => (
      <Skeleton key={index} width={width as '30%'} height={104} radius={18} />
    ))}
  </View>
);

/**
 * The full width of `whole` pushes the placeholders onto the line below the loading text. `coins`
 * takes up the free space, which moves 'Top Up' to the end of its row.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  whole: { width: '100%' },
  foot: { gap: SPACING.sm },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  coins: { flex: 1 },
});

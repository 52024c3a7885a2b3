/*
 * Loads the user's stored offer and edits a copy of it. The outer component waits for the read and
 * mounts the form only once there is a result, because the form takes its starting values from the
 * offer a single time. Saving checks the typed texts, converts them to numbers and stores the
 * offer as a whole; success closes the sheet, while a refusal leaves it open with the reason.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useFormProblem } from '../../core/hooks/useFormProblem';
import { normalizeAmount } from '../../core/money/amount';
import { isValidGigPay, Marketplace, SERVICE_TYPES } from '../../data/economy/market';
import { useRead } from '../../data/kit/useRead';
import type { Row } from '../../data/records';
import { MessageBox } from '../../shell/session/MessageBox';
import { ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { ErrorState } from '../../ui/ErrorState';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Sheet } from '../../ui/overlay/Sheet';
import { SkeletonRows } from '../../ui/Skeleton';
import { TextField } from '../../ui/TextField';
import { ToggleRow } from '../../ui/ToggleRow';

interface Props {
  userId: string;
  onClose: () => void;
  /** Called after the offer is stored; the sheet closes next. */
  onSaveSuccess?: () => void;
}

const TITLE = 'PROVIDER SETTINGS';

/** Form for the user's service offer: type, price and visibility. */
export function ProviderSetupModal(props: Props) {
  // An undefined value means that nothing has been read, whereas null is a valid answer: the user
  // has no offer yet and gets the form with defaults. The value is tested before the state, so an
  // error can't replace a form that has a value to work with.
  const { state, value, reload } = useRead(props.userId, () => Marketplace.ownOffer(props.userId));
  if (value !== undefined) return <ServiceOfferForm offer={value} {...props} />;
  return (
    <Sheet title={TITLE} onClose={props.onClose}>
      {state === 'error' ? (
        // Don't show an empty form after a failed request: saving it would overwrite the stored offer.
        <ErrorState
          title="Your settings could not be loaded"
          message="Check your connection."
          onRetry={reload}
        />
      ) : (
        <View role="status" aria-busy aria-label="Loading">
          <SkeletonRows count={4} avatar={0} />
        </View>
      )}
    </Sheet>
  );
}

/**
 * Missing prices and 0 both become an empty field, and 350 becomes "350". The form uses it for the
 * starting texts and again to detect changes, so an untouched field compares as equal.
 */
const toPriceInput = (rand: number | null | undefined) => (rand ? String(rand) : '');

function ServiceOfferForm({
  offer,
  userId,
  onClose,
  onSaveSuccess,
}: Props & { offer: Row<'service_nodes'> | null }) {
  // Without an offer the first service type is preselected. An existing offer keeps its own type,
  // even an empty one, which handleSave then refuses until the user picks one.
  const [type, setType] = useState<string | null>(offer ? offer.service_type : SERVICE_TYPES[0]);
  const [min, setMin] = useState(toPriceInput(offer?.price_min));
  const [max, setMax] = useState(toPriceInput(offer?.price_max));
  const [isAvailable, setAvailable] = useState(offer?.available ?? true);
  const [error, setError] = useFormProblem<string>('');
  const [isSaving, startSaving, endSaving] = useBusy();
  // Repeats the starting values of the four states above; a default altered in only one of the two
  // places would make an untouched form count as changed. Prices are compared as typed, so turning
  // 350 into 350.00 is a change.
  const isChanged =
    type !== (offer ? offer.service_type : SERVICE_TYPES[0]) ||
    min !== toPriceInput(offer?.price_min) ||
    max !== toPriceInput(offer?.price_max) ||
    isAvailable !== (offer?.available ?? true);
  // Blank text is ruled out first, because Number turns an empty text into 0 and an empty field
  // must not pass for a price.
  const isPrice = (text: string) => text.trim() !== '' && isValidGigPay(Number(normalizeAmount(text)));

  // The checks run from missing to malformed to contradictory, and the first that fails sets the
  // message and ends the attempt. The busy state starts only after them, so a rejected form never
  // gets stuck as saving, and a second press during a save stops there.
  async function handleSave() {
    if (!min.trim() || !max.trim()) return setError('Price range is required.');
    if (!type) return setError('Choose what you offer.');
    if (!isPrice(min) || !isPrice(max)) return setError('Type both prices as amounts, such as 350.');
    if (!Number(normalizeAmount(max))) return setError('Your highest price must be above 0.');
    // Compares numbers, since as text "90" would rank above "350". Equal prices are allowed: 350
    // to 350 passes, 500 to 350 does not.
    if (Number(normalizeAmount(min)) > Number(normalizeAmount(max)))
      return setError('Your lowest price must not be above your highest.');
    if (!startSaving()) return;
    setError('');
    const { isStored, reason } = await Marketplace.saveOffer({
      user_id: userId,
      service_type: type,
      price_min: Number(normalizeAmount(min)),
      price_max: Number(normalizeAmount(max)),
      available: isAvailable,
    });
    // Comes before the result is looked at, so that the button works again after a refusal.
    endSaving();
    if (!isStored) return setError(reason ?? 'Failed to save provider settings');
    onSaveSuccess?.();
    onClose();
  }

  // A plain function that returns an element. As a component defined in here it would be a new
  // type on each render, and the field would be remounted and lose focus while typing. A field is
  // marked only while a message is shown and its own text is no price, so two valid prices in the
  // wrong order mark neither.
  const price = (label: string, example: string, value: string, onChange: (text: string) => void) => (
    <TextField
      label={label}
      placeholder={example}
      inputMode="decimal"
      maxLength={12}
      hasError={!!error && !isPrice(value)}
      value={value}
      onChangeText={onChange}
      style={styles.price}
    />
  );
  return (
    <Sheet
      title={TITLE}
      onClose={onClose}
      isUnsaved={isChanged && !isSaving}
      footer={
        <>
          <MessageBox error={error} />
          <Button label="SAVE SETTINGS" busy={isSaving} onPress={() => void handleSave()} />
        </>
      }
    >
      <View style={styles.form}>
        <FieldGroup label="Service Type">
          <ChipRow
            label="Service Type"
            wrap
            options={SERVICE_TYPES.map((key) => ({ key: key as string, label: key }))}
            value={type}
            onChange={setType}
          />
        </FieldGroup>
        <View style={styles.prices}>
          {price('Min Price (R)', 'e.g. 100', min, setMin)}
          {price('Max Price (R)', 'e.g. 500', max, setMax)}
        </View>
        <ToggleRow
          title="Active & Discoverable"
          caption="Show your services in the marketplace"
          value={isAvailable}
          onChange={setAvailable}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  prices: { flexDirection: 'row', gap: ROW_GAP },
  price: { flex: 1, minWidth: 0 },
});

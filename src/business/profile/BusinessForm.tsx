/*
 * Shows the text profile of one business for editing, or an empty form that creates the business
 * when none is passed. A copy of the texts taken on opening serves as the baseline: both the local
 * draft and the saved request hold the difference from it. Typing, the type picker and a restored
 * draft all reach the state through `updateForm`. Submitting checks the name, claims the busy
 * flag, tidies name and website, and sends the result; the draft is dropped only after the store
 * call reports success.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changedFields } from '../../core/changedFields';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useFormProblem } from '../../core/hooks/useFormProblem';
import { linkProblem } from '../../core/text/linkProblem';
import { normalizeUrl } from '../../core/text/normalizeUrl';
import {
  BUSINESS_TEXT_FIELDS,
  BusinessManager,
  type BusinessProfile,
  type BusinessTexts,
} from '../../data/business/businessManager';
import { MessageBox } from '../../shell/session/MessageBox';
import { GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { PickerButton } from '../../ui/form/PickerButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField, type TextFieldProps } from '../../ui/TextField';
import { BusinessTypePicker } from './BusinessTypePicker';

/**
 * The order here is the order on screen. Each key picks the text to show and change, and the
 * second part is spread into the `TextField`. Name and business type are absent because the form
 * draws them itself.
 */
const OPTIONAL_FIELDS: [key: keyof BusinessTexts, field: TextFieldProps][] = [
  ['tagline', { label: 'Tagline', placeholder: 'e.g. Where Joburg comes alive', characterLimit: 200 }],
  [
    'description',
    {
      label: 'Description',
      placeholder: 'Tell people what you do...',
      multiline: true,
      characterLimit: 5000,
    },
  ],
  [
    'website',
    {
      label: 'Website',
      placeholder: 'https://...',
      inputMode: 'url',
      autoCapitalize: 'none',
      characterLimit: 2000,
    },
  ],
  ['phone', { label: 'Phone / WhatsApp', placeholder: '+27 ...', inputMode: 'tel', characterLimit: 200 }],
];

/**
 * Fills a missing or null text with '' so that the inputs always get a string and a later
 * comparison does not count "absent" against "empty" as an edit. Without a business the result is
 * a full set of empty texts.
 */
const businessTextsOf = (business?: BusinessProfile) =>
  Object.fromEntries(BUSINESS_TEXT_FIELDS.map((key) => [key, business?.[key] ?? ''])) as BusinessTexts;

interface BusinessFormProps {
  /**
   * Names the draft and tells `BusinessManager` whose business to open or change.
   */
  userId: string;
  /** Without it the form creates the user's first business. */
  business?: BusinessProfile;
  /**
   * Called by the sheet and after a successful edit. After a successful creation only `onSaved`
   * runs, so the caller decides what replaces the form.
   */
  onClose: () => void;
  onSaved: () => void;
}

/** Form for the profile of a business; only the name is required. */
export function BusinessForm({ userId, business, onClose, onSaved }: BusinessFormProps) {
  // Computed once, on the first render. If `business` changes while the form is open, the baseline
  // stays as it was, so "changed" keeps meaning "changed by this user since opening".
  const [savedTexts] = useState(() => businessTextsOf(business));
  const [texts, setTexts] = useState(savedTexts);
  const [isChoosing, setChoosing] = useState(false);
  const [isSaving, startSaving, endSaving] = useBusy();
  // One message serves both the name check and failed saves. The name field is marked only while a
  // message is set and the name is blank, so a failed save with a name filled in does not flag it.
  const [error, setError] = useFormProblem<string>('');
  // Merges into the latest state instead of the rendered one, so two changes in the same batch do
  // not undo each other.
  const updateForm = (change: Partial<BusinessTexts>) => setTexts((now) => ({ ...now, ...change }));

  // The draft holds changed fields only, so restoring it over a newer profile leaves the untouched
  // fields at their stored values. The key is built only from a truthy `userId`, which avoids a
  // bare `draft:business:` key belonging to nobody.
  const { clearDraft } = useDraft(
    userId && `draft:business:${userId}`,
    () => changedFields(texts, savedTexts),
    updateForm,
  );

  async function handleSetupSubmit() {
    // A name made of spaces counts as empty. This check comes before `startSaving`, so returning
    // here leaves no busy flag to release.
    if (!texts.business_name.trim()) return setError('Please enter a business name.');
    setError('');
    // A falsy result ends the submit, so a second press during a save sends nothing.
    if (!startSaving()) return;
    const business_name = texts.business_name.trim();
    // Store text that isn't a link as typed: "https://none" would become the button of every offer.
    const website = linkProblem(texts.website) ? texts.website.trim() : normalizeUrl(texts.website);
    // Send changed fields only: another device may have edited the others.
    const changes = changedFields({ ...texts, business_name, website }, savedTexts);
    // Creation states the name explicitly because `changes` is partial. If `changes` holds a name
    // too, it is the same trimmed value, so the spread order does not matter.
    const isStored = await (business
      ? BusinessManager.change(userId, changes)
      : BusinessManager.open(userId, { business_name, ...changes }));
    // Released before the result is looked at, so the button works again for a retry after a
    // refused save.
    endSaving();
    if (!isStored)
      return setError(business ? 'Could not save the profile.' : 'Could not create business profile.');
    // Reached only once the profile is stored. After a refused save the draft and the typed texts
    // both remain.
    clearDraft();
    onSaved();
    if (business) onClose();
  }

  // Built once for both layouts: shown directly when editing, and inside a closed section when
  // creating, where the name is the one thing needed to go on.
  const more = (
    <View style={styles.form}>
      {OPTIONAL_FIELDS.map(([key, field]) => (
        <TextField
          key={key}
          {...field}
          value={texts[key]}
          onChangeText={(text) => updateForm({ [key]: text })}
        />
      ))}
    </View>
  );
  return (
    <Sheet
      kind="full"
      title={business ? 'Business Profile' : 'Create Business Profile'}
      onClose={onClose}
      footer={
        <>
          <MessageBox error={error} />
          <Button
            icon="zap"
            label={business ? 'Save Changes' : 'LAUNCH MY BUSINESS PROFILE'}
            busy={isSaving}
            onPress={() => void handleSetupSubmit()}
          />
        </>
      }
    >
      <View style={styles.page}>
        {!business && (
          <View style={styles.words}>
            <Text variant="title">Your Biz Hub</Text>
            <Text color="muted">Build your Storefront, run Missions, and reach your perfect Crowd.</Text>
          </View>
        )}
        <TextField
          label="Business Name *"
          placeholder="e.g. Kwa-Thema Nights"
          characterLimit={200}
          hasError={!!error && !texts.business_name.trim()}
          value={texts.business_name}
          onChangeText={(business_name) => {
            // Typing a name withdraws the old message, whether it came from the name check or from
            // a failed save.
            setError('');
            updateForm({ business_name });
          }}
        />
        <FieldGroup label="Business type">
          <PickerButton
            icon="briefcase"
            label="Business type"
            text={texts.business_type || 'Choose what it is'}
            isSet={!!texts.business_type}
            onPress={() => setChoosing(true)}
          />
        </FieldGroup>
        {business ? (
          more
        ) : (
          <CollapsibleSection title="More about it" icon="edit-3" defaultOpen={false}>
            {more}
          </CollapsibleSection>
        )}
      </View>
      {isChoosing && (
        <BusinessTypePicker
          value={texts.business_type}
          onChoose={(business_type) => updateForm({ business_type })}
          onClose={() => setChoosing(false)}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: GUTTER, paddingTop: SPACING.sm },
  words: { gap: SPACING.xs },
  form: { gap: GUTTER },
});

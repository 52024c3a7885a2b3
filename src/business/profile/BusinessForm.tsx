import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changesOf } from '../../core/changesOf';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useFault } from '../../core/hooks/useFault';
import { linkFault } from '../../core/text/linkFault';
import { webAddress } from '../../core/text/webAddress';
import {
  BUSINESS_TEXTS,
  BusinessManager,
  type BusinessProfile,
  type BusinessTexts,
} from '../../data/business/businessManager';
import { MessageBox } from '../../shell/session/MessageBox';
import { GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { Group } from '../../ui/form/Group';
import { PickButton } from '../../ui/form/PickButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField, type TextFieldProps } from '../../ui/TextField';
import { KindPicker } from './KindPicker';

const MORE: [key: keyof BusinessTexts, field: TextFieldProps][] = [
  ['tagline', { label: 'Tagline', placeholder: 'e.g. Where Joburg comes alive', most: 200 }],
  [
    'description',
    { label: 'Description', placeholder: 'Tell people what you do...', multiline: true, most: 5000 },
  ],
  [
    'website',
    { label: 'Website', placeholder: 'https://...', inputMode: 'url', autoCapitalize: 'none', most: 2000 },
  ],
  ['phone', { label: 'Phone / WhatsApp', placeholder: '+27 ...', inputMode: 'tel', most: 200 }],
];

const textsOf = (business?: BusinessProfile) =>
  Object.fromEntries(BUSINESS_TEXTS.map((key) => [key, business?.[key] ?? ''])) as BusinessTexts;

interface BusinessFormProps {
  userId: string;
  /** Without one it opens the person's first. */
  business?: BusinessProfile;
  onClose: () => void;
  onSaved: () => void;
}

/** What an owner writes about their business. A name and a kind are enough to begin. */
export function BusinessForm({ userId, business, onClose, onSaved }: BusinessFormProps) {
  const [stored] = useState(() => textsOf(business));
  const [typed, setTyped] = useState(stored);
  const [isChoosing, setChoosing] = useState(false);
  const [isSaving, startSaving, endSaving] = useBusy();
  const [error, setError] = useFault<string>('');
  const put = (change: Partial<BusinessTexts>) => setTyped((now) => ({ ...now, ...change }));

  const { clearDraft } = useDraft(userId && `draft:business:${userId}`, () => changesOf(typed, stored), put);

  async function handleSetupSubmit() {
    if (!typed.business_name.trim()) return setError('Please enter a business name.');
    setError('');
    if (!startSaving()) return;
    const business_name = typed.business_name.trim();
    // Text that is no link is stored as typed: "https://none" would become the button of every offer.
    const website = linkFault(typed.website) ? typed.website.trim() : webAddress(typed.website);
    // Another device may have changed the rest since it was read here.
    const changes = changesOf({ ...typed, business_name, website }, stored);
    const isStored = await (business
      ? BusinessManager.change(userId, changes)
      : BusinessManager.open(userId, { business_name, ...changes }));
    endSaving();
    if (!isStored)
      return setError(business ? 'Could not save the profile.' : 'Could not create business profile.');
    clearDraft();
    onSaved();
    if (business) onClose();
  }

  const more = (
    <View style={styles.form}>
      {MORE.map(([key, field]) => (
        <TextField key={key} {...field} value={typed[key]} onChangeText={(text) => put({ [key]: text })} />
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
          most={200}
          fault={!!error && !typed.business_name.trim()}
          value={typed.business_name}
          onChangeText={(business_name) => {
            setError('');
            put({ business_name });
          }}
        />
        <Group label="Business type">
          <PickButton
            icon="briefcase"
            label="Business type"
            text={typed.business_type || 'Choose what it is'}
            isSet={!!typed.business_type}
            onPress={() => setChoosing(true)}
          />
        </Group>
        {business ? (
          more
        ) : (
          <CollapsibleSection title="More about it" icon="edit-3" defaultOpen={false}>
            {more}
          </CollapsibleSection>
        )}
      </View>
      {isChoosing && (
        <KindPicker
          chosen={typed.business_type}
          onChoose={(business_type) => put({ business_type })}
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

/*
 * Lists the emergency contacts, each with an SOS button, and lets the user add and remove them.
 * The useEmergencyHelp hook supplies the contacts and does the sending, calling and storing; the
 * sheet holds only the contact being typed and passes callbacks down. Once an SOS has opened a
 * message, the hook's `openedMessage` brings up a notice with other ways to reach that person.
 * While the form is open, it takes the place of the buttons for adding a contact and calling the
 * emergency number.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import type { EmergencyContact } from '../../data/people/emergencyContacts';
import type { ScreenProps } from '../../shell/screens';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { showConfirm } from '../../ui/overlay/prompts';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { toStoredPhone } from './sos';
import { type OpenedSosMessage, useEmergencyHelp } from './useEmergencyHelp';

const EMPTY_CONTACT: EmergencyContact = { name: '', phone: '', relationship: '' };
/**
 * With this many contacts the add button is no longer drawn, so one has to be removed before
 * another can be added.
 */
const MAX_CONTACTS = 10;
/** South African emergency number for mobile phones. */
const EMERGENCY_NUMBER = '112';

/** Emergency contacts, each with a button that sends name and position. */
export default function EmergencySheet({ onClose }: ScreenProps<'emergency'>) {
  const help = useEmergencyHelp();
  /**
   * Contact that is being added. Closing the form must not lose it silently, as it would be missing in an
   * emergency.
   */
  const [added, setAdded] = useState<EmergencyContact | null>(null);
  // An open form, even an untouched one, turns off closing by a tap on the backdrop. `isUnsaved`
  // is narrower: it needs more than spaces in the name or phone, so a relationship alone does not
  // count.
  const isAdding = !!added;
  // Without `canChange` the buttons to add and remove are absent, but the SOS buttons of the
  // listed contacts and the emergency call stay. It also decides what an empty list says: that
  // contacts show once connected, or that somebody should be added.
  const { contacts, canChange } = help;
  const isEmpty = contacts.length === 0;
  return (
    <Sheet
      title="Emergency contacts & SOS"
      caption={
        help.isFound
          ? 'An SOS opens a message with your name and where you are, for you to send. Only you see this list.'
          : 'An SOS opens a message with your name, for you to send. Your location is not available: add where you are.'
      }
      closeOnBackdrop={!isAdding}
      isUnsaved={!!added && !!(added.name + added.phone).trim()}
      onClose={onClose}
    >
      <View style={styles.list}>
        {contacts.map((contact) => (
          <EmergencyContactRow
            key={`${contact.phone} ${contact.name}`}
            contact={contact}
            onSos={() => help.send(contact)}
            onRemove={canChange ? () => help.remove(contact) : undefined}
          />
        ))}
        {help.openedMessage && (
          <SosOpenedNotice sos={help.openedMessage} onCall={help.call} onText={help.send} />
        )}
        {!canChange && isEmpty && (
          <Text variant="caption">Your contacts show here once you are connected.</Text>
        )}
        {canChange && isEmpty && !isAdding && (
          <Text color="muted">
            Nobody here yet. Add somebody you trust now, so that they are here when you need them.
          </Text>
        )}
        {added ? (
          <NewContactForm
            fields={added}
            onType={(change) => setAdded((now) => now && { ...now, ...change })}
            add={help.add}
            onDone={() => setAdded(null)}
          />
        ) : (
          canChange &&
          contacts.length < MAX_CONTACTS && (
            <Button
              kind={isEmpty ? 'primary' : 'secondary'}
              icon="user-plus"
              label="Add emergency contact"
              wide
              onPress={() => setAdded(EMPTY_CONTACT)}
            />
          )
        )}
        {!isAdding && (
          <>
            <Button
              kind="secondary"
              icon="phone"
              label={`Call ${EMERGENCY_NUMBER}`}
              wide
              onPress={() => help.call(EMERGENCY_NUMBER)}
            />
            <Text variant="caption">
              In an emergency you can call {EMERGENCY_NUMBER} from any mobile phone.
            </Text>
          </>
        )}
      </View>
    </Sheet>
  );
}

interface SosOpenedNoticeProps {
  sos: OpenedSosMessage;
  onCall: (phone: string) => void;
  /**
   * The same `send` that the rows use, here with 'text' so that the message goes out as a text
   * message instead of through the chat.
   */
  onText: (contact: EmergencyContact, only: 'text') => Promise<void>;
}

/** Reminds the user that the opened message isn't sent yet. */
function SosOpenedNotice({ sos: { contact, hasPlace, channel }, onCall, onText }: SosOpenedNoticeProps) {
  const [busy, startWork, endWork] = useBusy();
  const text = async () => {
    // While an earlier press is being handled, startWork returns false, so a double tap doesn't
    // open two messages.
    if (!startWork()) return;
    await onText(contact, 'text');
    endWork();
  };
  // Calling is offered in any case. The text message is offered only after an attempt through the
  // chat, since after a text message it would repeat the same step. Without a position, the user
  // is told to write where they are.
  return (
    <View role="status" style={styles.form}>
      <Text>
        {contact.name} isn't notified until you press send in the message.
        {hasPlace ? '' : ' Your location is not in it: add where you are.'} Did no message open?
      </Text>
      <Button
        kind="secondary"
        icon="phone"
        label={`Call ${contact.name}`}
        wide
        onPress={() => onCall(contact.phone)}
      />
      {/* A call needs no data connection and reaches contacts without the messenger. */}
      {channel === 'chat' && (
        <Button
          kind="secondary"
          icon="message-square"
          label="Send it as a text message"
          busy={busy}
          wide
          onPress={text}
        />
      )}
    </View>
  );
}

interface EmergencyContactRowProps {
  contact: EmergencyContact;
  onSos: () => Promise<void>;
  /**
   * Left out when the list can't be changed; the row then has no remove button.
   */
  onRemove?: () => Promise<boolean>;
}

/**
 * One contact with its buttons. Each row has its own busy state, so an SOS to one person doesn't
 * block the buttons of the others.
 */
function EmergencyContactRow({ contact, onSos, onRemove }: EmergencyContactRowProps) {
  const colors = useColors();
  const [busy, startWork, endWork] = useBusy();
  const { name, phone, relationship } = contact;
  // Asks no question first, unlike removal: an SOS only opens a message, which the user still has
  // to send.
  const send = async () => {
    if (!startWork()) return;
    await onSos();
    endWork();
  };
  const remove = async () => {
    const isConfirmed = await showConfirm({
      title: `Remove ${name}?`,
      message: 'They are no longer among the people you can send an SOS to.',
      action: 'Remove',
      danger: true,
    });
    // The result isn't awaited here. The row disappears once the contact is gone from the hook's
    // list.
    if (isConfirmed) void onRemove?.();
  };
  return (
    <View style={[styles.contact, { backgroundColor: colors.fill }]}>
      <View style={styles.text}>
        <Text variant="row" numberOfLines={2}>
          {name}
        </Text>
        <Text variant="caption" numberOfLines={2}>
          {[relationship, phone].filter(Boolean).join(' · ')}
        </Text>
      </View>
      {onRemove && (
        <IconButton kind="plain" icon="x" iconSize={18} label={`Remove ${name}`} onPress={remove} />
      )}
      <Button
        kind="danger"
        icon="alert-octagon"
        label="SOS"
        accessibilityLabel={`Send an SOS to ${name}`}
        busy={busy}
        onPress={send}
      />
    </View>
  );
}

interface NewContactFormProps {
  fields: EmergencyContact;
  /**
   * Receives only the changed fields, which the sheet merges into its draft.
   */
  onType: (change: Partial<EmergencyContact>) => void;
  /**
   * Resolves to false if the contact wasn't stored; the form then stays open with what was typed.
   */
  add: (contact: EmergencyContact) => Promise<boolean>;
  /**
   * Called on Cancel as well as after a successful save. The sheet drops the draft in both cases.
   */
  onDone: () => void;
}

/**
 * Form for a new contact. The typed values live in the sheet, which needs them to tell whether
 * closing would lose something; only the error and the busy state are kept here.
 */
function NewContactForm({ fields, onType, add, onDone }: NewContactFormProps) {
  const [problem, setProblem] = useState('');
  const [busy, startWork, endWork] = useBusy();
  // Goes through both states on each edit, so an error disappears as soon as the user types and
  // not only at the next save.
  const set = (change: Partial<EmergencyContact>) => {
    onType(change);
    setProblem('');
  };

  // The name is checked before the phone, and the red field marks rely on this order: while a
  // problem is shown, an empty name marks the name field, otherwise the phone field is marked.
  // With both empty, the user is asked for the name first.
  const save = async () => {
    // The converted number is what gets stored, not the typed text. An empty result means that the
    // text can't be used as a phone number.
    const phone = toStoredPhone(fields.phone);
    if (!fields.name.trim()) return setProblem('Who is it? Enter a name.');
    if (!phone) return setProblem('This is not a phone number. Enter it as 082 123 4567 or +27 82 123 4567.');
    // Comes after the checks, so that their early returns can't leave the Save button busy.
    if (!startWork()) return;
    const isStored = await add({ name: fields.name.trim(), phone, relationship: fields.relationship.trim() });
    endWork();
    if (isStored) onDone();
  };
  return (
    <View style={styles.form}>
      <TextField
        label="Name"
        value={fields.name}
        onChangeText={(name) => set({ name })}
        maxLength={60}
        hasError={!!problem && !fields.name.trim()}
        autoFocus
      />
      <TextField
        label="Phone"
        value={fields.phone}
        onChangeText={(phone) => set({ phone })}
        placeholder="+27 82 123 4567"
        keyboardType="phone-pad"
        maxLength={30}
        hasError={!!problem && !!fields.name.trim()}
      />
      <TextField
        label="Relationship"
        value={fields.relationship}
        onChangeText={(relationship) => set({ relationship })}
        placeholder="e.g. mother"
        maxLength={40}
      />
      {!!problem && <InlineError title={problem} />}
      <View style={styles.buttons}>
        <Button kind="secondary" label="Cancel" onPress={onDone} style={styles.button} />
        <Button label="Save" busy={busy} onPress={save} style={styles.button} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: ROW_GAP, paddingTop: SPACING.sm },
  contact: {
    minHeight: 64,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    alignItems: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.glass,
    paddingVertical: SPACING.xs,
    paddingLeft: GUTTER,
    paddingRight: SPACING.sm,
  },
  // The buttons wrap at large font sizes, so that the name stays readable.
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 120, minWidth: 0 },
  form: { gap: ROW_GAP },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  button: { flex: 1 },
});

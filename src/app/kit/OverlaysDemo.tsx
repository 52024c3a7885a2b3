/*
 * Opens each kind of sheet, a confirmation, a menu and each type of toast from a list of buttons.
 * Sheets are controlled by state here, while the confirmation and the menu are awaited calls whose
 * answers are printed below the buttons. A second sheet sits inside the first, to show how
 * overlays stack.
 */
import { useState } from 'react';
import { Button } from '../../ui/Button';
import { showConfirm, showMenu } from '../../ui/overlay/prompts';
import { Sheet, type SheetKind } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useToast } from '../../ui/toast/ToastProvider';

const KINDS: SheetKind[] = ['bottom', 'full', 'dialog', 'panel'];

/**
 * The key is passed to toast.show as the type and also names the button, so a new entry here gets
 * its own button.
 */
const TOASTS = {
  success: 'Story posted! Visible for 24 hours',
  error: 'Could not save RSVP. Try again.',
  info: 'Sign in to react',
  vibe: '💬 New message in Rezuva Vo',
  warning: 'Please wait a moment before sending another message.',
};

export function OverlaysDemo() {
  const toast = useToast();
  // Holds both whether the sheet is open and which kind it is. While it is null the Sheet stays
  // rendered but not visible, and 'bottom' fills in for the missing kind.
  const [open, setOpen] = useState<SheetKind | null>(null);
  const [isNestedOpen, setNestedOpen] = useState(false);
  // Typed in the outer sheet and read in the nested one, so the inner sheet shows that the draft
  // is still there.
  const [text, setText] = useState('');
  const [result, setResult] = useState('');
  return (
    <>
      {KINDS.map((kind) => (
        <Button key={kind} kind="secondary" label={`Open ${kind}`} onPress={() => setOpen(kind)} />
      ))}
      <Button
        kind="secondary"
        label="Ask"
        onPress={async () => {
          // The handler pauses here until the question is answered, so the result line keeps its
          // earlier text in the meantime.
          const isConfirmed = await showConfirm({
            title: 'Disappear now?',
            message:
              "You'll instantly go invisible: switched to Ghost, hidden from discovery, and removed from every live 'here now' list.",
            action: 'Disappear',
            danger: true,
            icon: 'eye-off',
          });
          // Converted to text because React renders nothing for a bare true or false.
          setResult(String(isConfirmed));
        }}
      />
      <Button
        kind="secondary"
        label="Menu"
        onPress={async () => {
          // Resolves to a key from the items, such as 'pin', and not to the visible label.
          const key = await showMenu({
            title: 'Echo',
            items: [
              { key: 'copy', label: 'Copy text', icon: 'copy' },
              { key: 'pin', label: 'Pin', icon: 'bookmark', selected: true },
              { key: 'delete', label: 'Delete', icon: 'trash-2', danger: true },
            ],
          });
          // With String, even a null or undefined answer would leave visible text.
          setResult(String(key));
        }}
      />
      <Text variant="caption" testID="answer">
        {result}
      </Text>
      {Object.entries(TOASTS).map(([type, message]) => (
        <Button key={type} kind="soft" label={`Toast ${type}`} onPress={() => toast.show(message, type)} />
      ))}
      <Sheet
        visible={open !== null}
        kind={open ?? 'bottom'}
        onClose={() => setOpen(null)}
        title="A sheet"
        footer={<Button label="Confirm RSVP" onPress={() => toast.show('Locked In', 'success')} />}
      >
        <TextField label="Note" value={text} onChangeText={setText} />
        <Text style={{ marginVertical: 12 }}>
          Whatever opens from here lies above it, and a back press closes that first.
        </Text>
        <Button kind="secondary" label="Open another" onPress={() => setNestedOpen(true)} />
        <Sheet visible={isNestedOpen} onClose={() => setNestedOpen(false)} title="Another">
          <Text>{text || 'Nothing written yet'}</Text>
        </Sheet>
      </Sheet>
    </>
  );
}

/*
 * A row for writing one short text, with avatar, field and send button. The text lives with the
 * owner: typing goes up through onChange, and field and button share the same onSend.
 */
import type { Ref } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { IconButton } from '../../ui/IconButton';
import { WritingField } from '../../ui/WritingField';

interface Props {
  ref?: Ref<TextInputInstance>;
  label: string;
  placeholder: string;
  most: number;
  text: string;
  isSending: boolean;
  onChange: (text: string) => void;
  /**
   * The button is disabled for blank text and while sending, but the field gets this function as
   * it is. The owner has to check both itself, as post in useWriting does.
   */
  onSend: () => void;
}

/** The viewer's face, the field and the button. */
export function WriteRow({ ref, label, placeholder, most, text, isSending, onChange, onSend }: Props) {
  // Either may be missing: the avatar's name then falls back from username to email to 'G'.
  const { user, profile } = useAuth();
  const canSend = !!text.trim();
  return (
    <View style={styles.row}>
      <Avatar
        name={profile?.username || user?.email || 'G'}
        url={profile?.avatar_url}
        size={36}
        style={styles.face}
      />
      <WritingField
        ref={ref}
        sends
        label={label}
        placeholder={placeholder}
        maxLength={most}
        value={text}
        onChangeText={onChange}
        onSend={onSend}
      />
      <IconButton
        kind={canSend ? 'solid' : 'fill'}
        icon="send"
        label="Send"
        busy={isSending}
        disabled={isSending || !canSend}
        onPress={onSend}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: ROW_GAP },
  face: { marginBottom: 4 },
});

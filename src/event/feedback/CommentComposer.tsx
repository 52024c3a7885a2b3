import type { Ref } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { IconButton } from '../../ui/IconButton';
import { MessageInput } from '../../ui/MessageInput';

interface CommentComposerProps {
  ref?: Ref<TextInputInstance>;
  label: string;
  placeholder: string;
  maxLength: number;
  text: string;
  isSending: boolean;
  onChange: (text: string) => void;
  onSend: () => void;
}

/** Shows the user's profile picture, a text field and the send button. */
export function CommentComposer({
  ref,
  label,
  placeholder,
  maxLength,
  text,
  isSending,
  onChange,
  onSend,
}: CommentComposerProps) {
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
      <MessageInput
        ref={ref}
        hasSendKey
        label={label}
        placeholder={placeholder}
        maxLength={maxLength}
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

/*
 * Explains under a message why sending failed and offers what can be done next. It derives
 * everything from the message: the reason picks the text and the birthday button, isPhotoLost
 * hides the retry, and isTextMessage sets the look of the last button. The handlers come from the
 * thread context, so this must be rendered inside its provider.
 */
import { StyleSheet, View } from 'react-native';
import { isBirthdayRefusal } from '../../../data/people/age';
import { openBirthday } from '../../../shell/screens';
import { SPACING, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/Icon';
import { IconButton } from '../../../ui/IconButton';
import { Text } from '../../../ui/Text';
import { isPhotoLost, isTextMessage, type ThreadMessage } from '../thread';
import { useThreadContext } from './ThreadContext';

/** Error of an unsent message with its actions. */
export function UnsentMessageNote({ message }: { message: ThreadMessage }) {
  const colors = useColors();
  // Both take the message id, not the message itself.
  const { retry, returnToDraft } = useThreadContext();
  const ink = colors.ink(colors.danger);
  // Text is offered for further editing, anything else for removal, yet either way returnToDraft
  // is called and must tell the two apart itself.
  const isText = isTextMessage(message);
  return (
    <View style={styles.line}>
      <Icon name="alert-circle" size={14} color={ink} />
      <Text variant="small" color={ink} style={styles.reason} accessibilityLiveRegion="polite">
        {message.reason || 'Not sent'}
      </Text>
      {isBirthdayRefusal(message.reason ?? '') && (
        <Button kind="smallOutline" label="Add birthday" onPress={openBirthday} />
      )}
      {!isPhotoLost(message) && (
        <IconButton
          kind="plain"
          icon="refresh-cw"
          label="Send again"
          size={32}
          iconSize={16}
          color={ink}
          onPress={() => retry(message.id)}
        />
      )}
      <IconButton
        kind="plain"
        icon={isText ? 'edit-2' : 'trash-2'}
        label={isText ? 'Take back into the input' : 'Remove'}
        size={32}
        iconSize={16}
        color={colors.muted}
        onPress={() => returnToDraft(message.id)}
      />
    </View>
  );
}

/**
 * The reason may shrink, so a long one wraps and leaves the buttons their room.
 */
const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-end',
    gap: SPACING.xs,
  },
  reason: { flexShrink: 1 },
});

/*
 * Shows the failure line of a message with up to three actions: add a birthday, send again, or
 * take the message back. The reason stored on the message supplies the text and also decides about
 * the birthday button. Sending again and taking back go through the scene by message id, so the
 * component keeps no state of its own.
 */
import { StyleSheet, View } from 'react-native';
import { asksForBirthday } from '../../../data/people/age';
import { openBirthday } from '../../../eventkit/answer/tellTooYoung';
import { SPACING, useRoles } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/Icon';
import { IconButton } from '../../../ui/IconButton';
import { Text } from '../../../ui/Text';
import { isPhotoLost, isWords, type ThreadMessage } from '../thread';
import { useScene } from './ThreadScene';

/** Under one's own message that could not be sent: why, and what to do about it. */
export function UnsentLine({ message }: { message: ThreadMessage }) {
  const roles = useRoles();
  const { retry, takeBack } = useScene();
  const ink = roles.ink(roles.danger);
  // Changes only the icon and label of the last button. Both forms call takeBack, which therefore
  // has to handle text as well as other messages.
  const isText = isWords(message);
  // An empty reason shows "Not sent". A lost photo gets no button to send it again, so removal is
  // what remains.
  return (
    <View style={styles.line}>
      <Icon name="alert-circle" size={14} color={ink} />
      <Text variant="small" color={ink} style={styles.reason} accessibilityLiveRegion="polite">
        {message.reason || 'Not sent'}
      </Text>
      {asksForBirthday(message.reason ?? '') && (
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
        color={roles.muted}
        onPress={() => takeBack(message.id)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-end',
    gap: SPACING.xs,
  },
  reason: { flexShrink: 1 },
});

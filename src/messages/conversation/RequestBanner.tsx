/*
 * Shows who is asking to start a conversation and offers to block, report or accept. It keeps no
 * state: the three answers go straight to the parent's callbacks, and the parent asks for
 * confirmation before a block and picks the message to report. Opening the sender's profile is the
 * one action handled here.
 */
import { StyleSheet, View } from 'react-native';
import { openProfile, type Person } from '../../shell/screens';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';

/**
 * The callbacks return nothing, so the banner can't show progress or failure. It stays visible
 * until the parent stops rendering it, which happens when the request is no longer incoming.
 */
interface Props {
  sender: Person;
  onAccept: () => void;
  onBlock: () => void;
  onReport: () => void;
}

export function RequestBanner({ sender, onAccept, onBlock, onReport }: Props) {
  const colors = useColors();
  // An empty username gets the fallback too, because || treats it like null. Avatar receives the
  // username without this fallback.
  const name = sender.username || 'Raroz';
  return (
    <View style={[styles.banner, { borderBottomColor: colors.line }]}>
      <View style={styles.row}>
        <Avatar
          name={sender.username}
          url={sender.avatar_url}
          size={44}
          accessibilityLabel={`Open profile of ${sender.username || 'raroz'}`}
          onPress={() => void openProfile(sender.id, sender)}
        />
        <View style={styles.text}>
          <Text variant="row">@{name} wants to link up</Text>
          <Text variant="caption">Accept to reply and start the conversation.</Text>
        </View>
      </View>
      <View style={styles.buttons}>
        <Button
          kind="dangerSoft"
          label="Block"
          accessibilityLabel={`Block @${name}`}
          onPress={onBlock}
          style={styles.button}
        />
        <Button
          kind="dangerSoft"
          label="Report"
          accessibilityLabel={`Report @${name}`}
          onPress={onReport}
          style={styles.button}
        />
        <Button kind="primary" label="Lock In" onPress={onAccept} style={styles.button} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  banner: { gap: ROW_GAP, paddingHorizontal: GUTTER, paddingVertical: 14, borderBottomWidth: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  text: { flex: 1, minWidth: 0 },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  button: { flex: 1 },
});

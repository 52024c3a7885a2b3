import { StyleSheet, View } from 'react-native';
import { hasDoor, openDoor } from '../../shell/doors';
import type { EventSection } from '../../shell/slots';
import { ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';

/** What the author, and of it what co-hosts, do with people. */
export default function TeamButtons({ event, rights }: EventSection) {
  const hasChat = hasDoor('eventChat');
  if (!rights.isOrganiser && !hasChat) return null;
  return (
    <View style={styles.rows}>
      {rights.isOrganiser && (
        <View style={styles.row}>
          <Button
            kind="secondary"
            icon="users"
            label="Manage Team"
            onPress={() => openDoor('eventTeam', { event })}
            style={styles.half}
          />
          <Button
            kind="secondary"
            icon="user-plus"
            label="Invite My People"
            onPress={() => openDoor('inviteKin', { event })}
            style={styles.half}
          />
        </View>
      )}
      {hasChat && (
        <Button
          wide
          kind="secondary"
          icon="message-square"
          label="Event Chat"
          onPress={() => openDoor('eventChat', { event, canModerate: rights.canModerate })}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  rows: { gap: ROW_GAP },
  row: { flexDirection: 'row', gap: ROW_GAP },
  // As wide as its neighbour, whatever the words.
  half: { flex: 1, minWidth: 0, paddingHorizontal: 8 },
});

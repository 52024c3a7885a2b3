/*
 * Shows the buttons that lead to team management, inviting and the event chat. The organiser's
 * rights open the first row, and the chat button depends on whether its door exists. Closing of
 * the event takes away the invite button but leaves the other two.
 */
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { whyClosed } from '../../data/events/eventHours';
import { hasDoor, openDoor } from '../../shell/doors';
import type { EventSection } from '../../shell/slots';
import { ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';

/** What the author, and of it what co-hosts, do with people. */
export default function TeamButtons({ event, rights }: EventSection) {
  // `!!` turns the reason for closing into a plain yes or no, as the reason itself is not shown
  // here.
  const isClosed = useNow((now) => !!whyClosed(event, now));
  // Not tied to `rights`, so someone who is not the organiser gets the chat button too.
  const hasChat = hasDoor('eventChat');
  // Stands after the hook, since React needs the same hooks on every render. Without it, an empty
  // `View` would be left in the layout.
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
          {!isClosed && (
            <Button
              kind="secondary"
              icon="user-plus"
              label="Invite My People"
              onPress={() => openDoor('inviteKin', { event })}
              style={styles.half}
            />
          )}
        </View>
      )}
      {hasChat && (
        <Button
          wide
          kind="secondary"
          icon="message-circle"
          label="Event Chat"
          onPress={() => openDoor('eventChat', { event })}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  rows: { gap: ROW_GAP },
  // Side by side, or below each other where letters are large.
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: ROW_GAP },
  half: { flexGrow: 1, paddingHorizontal: 8 },
});

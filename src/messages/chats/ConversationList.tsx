import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Conversation } from '../../data/messages/messageManager';
import { openDoor, prepareDoor, turnDoor } from '../../shell/doors';
import { noteChats } from '../../shell/inFront';
import { GUTTER, SPACING } from '../../theme';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { SearchField } from '../../ui/SearchField';
import { useWindow } from '../../ui/useWindow';
import { KeptList } from '../KeptList';
import { ConversationRow } from './ConversationRow';
import type { useConversations } from './useConversations';

const STEP_MS = 60;
/** Those in view at first arrive one after the other; what is scrolled to is simply there. */
const ARRIVING = 8;

function Arriving({ place, children }: { place: number; children: ReactNode }) {
  const [first] = useState(place);
  return first < ARRIVING ? <FadeInView delay={first * STEP_MS}>{children}</FadeInView> : children;
}

const open = ({ partner }: Conversation) => turnDoor('conversation', { partner });

interface Props {
  userId: string;
  list: ReturnType<typeof useConversations>;
  /** Whose conversation stands beside the list. */
  openId: string | null;
}

export function ConversationList({ userId, list, openId }: Props) {
  const now = useMinute();
  const { found, text, setText, isUnreadOnly, setUnreadOnly, isMany } = list;
  const { wide } = useWindow();
  useEffect(() => prepareDoor('conversation'), []);
  useEffect(() => noteChats(wide), [wide]);

  return (
    <KeptList
      list={found}
      extraData={[openId, now]}
      keyExtractor={({ partnerId }) => partnerId}
      renderItem={({ item, index }) => (
        <Arriving place={index}>
          <ConversationRow
            conversation={item}
            userId={userId}
            isOpen={item.partnerId === openId}
            now={now}
            onPress={open}
          />
        </Arriving>
      )}
      header={
        <View style={styles.head}>
          <SearchField
            value={text}
            onChangeText={setText}
            placeholder="Search conversations..."
            style={styles.search}
          />
          {(isMany || isUnreadOnly) && (
            <Pill
              role="checkbox"
              label="Unread"
              selected={isUnreadOnly}
              onPress={() => setUnreadOnly(!isUnreadOnly)}
            />
          )}
        </View>
      }
      empty={{
        icon: 'message-circle',
        title: 'No conversations yet',
        message: text
          ? 'No chats match that name'
          : isUnreadOnly
            ? 'You have read them all'
            : "Tap a Raroz's profile and hit the message button to link up",
        action:
          isUnreadOnly && !text
            ? undefined
            : {
                label: 'Find people',
                icon: 'users',
                onPress: () => void openDoor('directory', { name: text }),
              },
      }}
      failed={{ all: 'Your chats could not be loaded', newer: 'Could not check for new messages' }}
      loading={{ count: 7, avatar: 52 }}
    />
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginHorizontal: GUTTER },
  search: { flex: 1 },
});

import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Conversation } from '../../data/messages/messageManager';
import { prepareDoor, turnDoor } from '../../shell/doors';
import { GUTTER } from '../../theme';
import { FadeInView } from '../../ui/motion/FadeInView';
import { SearchField } from '../../ui/SearchField';
import { KeptList } from '../KeptList';
import { ConversationRow } from './ConversationRow';
import { search } from './conversations';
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
  const [text, setText] = useState('');
  useEffect(() => prepareDoor('conversation'), []);

  const shown = search(list.rows, text);

  return (
    <KeptList
      list={list}
      data={shown}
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
        <SearchField
          value={text}
          onChangeText={setText}
          placeholder="Search conversations..."
          style={styles.search}
        />
      }
      empty={{
        icon: 'message-circle',
        title: 'No conversations yet',
        message: text
          ? 'No chats match that name'
          : "Tap a Raroz's profile and hit the message button to link up",
      }}
      failed={{ all: 'Your chats could not be loaded', newer: 'Could not check for new messages' }}
      loading={{ count: 7, avatar: 52 }}
    />
  );
}

const styles = StyleSheet.create({ search: { marginHorizontal: GUTTER } });

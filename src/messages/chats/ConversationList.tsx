import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Conversation } from '../../data/messages/messageManager';
import { prepareDoor, turnDoor } from '../../shell/doors';
import { GUTTER } from '../../theme';
import { FadeInView } from '../../ui/motion/FadeInView';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { KeptList } from '../KeptList';
import { ConversationRow } from './ConversationRow';
import { isRequest, search } from './conversations';
import { RequestCount } from './RequestCount';
import { useConversations } from './useConversations';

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
  /** Whose conversation stands beside the list. */
  openId: string | null;
}

export function ConversationList({ userId, openId }: Props) {
  const now = useMinute();
  const kept = useConversations(userId);
  const [text, setText] = useState('');
  useEffect(() => prepareDoor('conversation'), []);

  const all = kept.list ?? [];
  const shown = search(all, text);
  const requests = all.filter((conversation) => isRequest(conversation, userId)).length;

  return (
    <KeptList
      kept={kept}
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
        <>
          <ScreenHeader title="REZUVA VO" actions={<RequestCount count={requests} />} />
          <SearchField
            value={text}
            onChangeText={setText}
            placeholder="Search conversations..."
            style={styles.search}
          />
        </>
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

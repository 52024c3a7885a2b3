/*
 * Fills OfflineList with conversation rows, a search field and an unread filter. Search text,
 * filter and rows all live in the `list` object from useConversations; this component only
 * displays them and reports changes back. The open partner's id and the current time go down to
 * every row. Pressing a row hands its partner to the conversation screen, which is preloaded on
 * mount.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Conversation } from '../../data/messages/messageManager';
import { openScreen, preloadScreen, replaceTopScreen } from '../../shell/screens';
import { markChatsVisible } from '../../shell/visibleScreen';
import { GUTTER, SPACING } from '../../theme';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { SearchField } from '../../ui/SearchField';
import { useWindow } from '../../ui/useWindow';
import { OfflineList } from '../OfflineList';
import { ConversationRow } from './ConversationRow';
import type { useConversations } from './useConversations';

/**
 * Delay between neighbouring rows: row 0 starts at once, row 3 after 180 ms and row 7, the last
 * animated one, after 420 ms.
 */
const STAGGER_MS = 60;
/** Number of rows that animate in on first render; rows scrolled into view appear at once. */
const MAX_ANIMATED_ROWS = 8;

/**
 * Remembers the index at which the row was mounted, because a new message can move it. With the
 * live index, a row going from 9 to 0 would switch from bare children to FadeInView, which
 * remounts its content and plays the animation late.
 */
function AnimatedRow({ index, children }: { index: number; children: ReactNode }) {
  const [first] = useState(index);
  return first < MAX_ANIMATED_ROWS ? (
    <FadeInView delay={first * STAGGER_MS}>{children}</FadeInView>
  ) : (
    children
  );
}

/**
 * Defined outside the component so that its identity never changes; a new function per render
 * would defeat the memo of ConversationRow.
 */
const openConversation = ({ partner }: Conversation) => replaceTopScreen('conversation', { partner });

interface Props {
  userId: string;
  list: ReturnType<typeof useConversations>;
  /** Partner id of the conversation that is open beside the list. */
  openPartnerId: string | null;
}

export function ConversationList({ userId, list, openPartnerId }: Props) {
  const now = useMinute();
  const { results, text, setText, isUnreadOnly, setUnreadOnly, hasMany } = list;
  const { isWide } = useWindow();
  useEffect(() => preloadScreen('conversation'), []);
  // Runs again when the window changes between wide and narrow. The arrow passes on the call's
  // return value, so a returned function serves as React's cleanup. In ChatsScreen that also
  // happens when the crew segment hides this list.
  useEffect(() => markChatsVisible(isWide), [isWide]);

  // `renderItem` reads `openPartnerId` and `now` from outside the items, so they go into
  // `extraData`; otherwise FlatList may keep rows with an old highlight or age. The Unread pill
  // also stays while its filter is on, even if `hasMany` turns false, or the filter could no
  // longer be switched off.
  return (
    <OfflineList
      list={results}
      extraData={[openPartnerId, now]}
      keyExtractor={({ partnerId }) => partnerId}
      renderItem={({ item, index }) => (
        <AnimatedRow index={index}>
          <ConversationRow
            conversation={item}
            userId={userId}
            isOpen={item.partnerId === openPartnerId}
            now={now}
            onPress={openConversation}
          />
        </AnimatedRow>
      )}
      header={
        <View style={styles.head}>
          <SearchField
            value={text}
            onChangeText={setText}
            placeholder="Search conversations..."
            style={styles.search}
          />
          {(hasMany || isUnreadOnly) && (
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
                // Hands over the text as typed, so the directory opens with the same search.
                onPress: () => void openScreen('directory', { name: text }),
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

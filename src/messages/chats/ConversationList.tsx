import { type ReactNode, useEffect, useState } from 'react';
import { FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Conversation } from '../../data/messages/messageManager';
import { prepareDoor, turnDoor } from '../../shell/doors';
import { COLUMN, GUTTER, PAGE_END, SPACING, useRoles } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { InlineError } from '../../ui/InlineError';
import { FadeInView } from '../../ui/motion/FadeInView';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { SkeletonRows } from '../../ui/Skeleton';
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
  const roles = useRoles();
  const now = useMinute();
  const { list, state, isRefreshing, reload, refresh } = useConversations(userId);
  const [text, setText] = useState('');
  useEffect(() => prepareDoor('conversation'), []);

  const all = list ?? [];
  const shown = search(all, text);
  const requests = all.filter((conversation) => isRequest(conversation, userId)).length;
  const empty =
    state === 'ready' || all.length > 0 ? (
      <EmptyState
        icon="message-circle"
        title="No conversations yet"
        message={
          text ? 'No chats match that name' : "Tap a Raroz's profile and hit the message button to link up"
        }
      />
    ) : state === 'error' ? (
      <ErrorState
        title="Your chats could not be loaded"
        message="Check your connection and try again."
        onRetry={reload}
      />
    ) : (
      <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
        <SkeletonRows count={7} avatar={52} />
      </View>
    );

  return (
    <FlatList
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
      ListHeaderComponent={
        <View style={styles.head}>
          <ScreenHeader title="REZUVA VO" actions={<RequestCount count={requests} />} />
          <SearchField
            value={text}
            onChangeText={setText}
            placeholder="Search conversations..."
            style={styles.search}
          />
          {state === 'error' && all.length > 0 && (
            <InlineError title="Could not check for new messages" onRetry={reload} style={styles.search} />
          )}
        </View>
      }
      ListEmptyComponent={empty}
      refreshControl={
        <RefreshControl
          refreshing={isRefreshing}
          onRefresh={refresh}
          tintColor={roles.primary}
          colors={[roles.primary]}
          progressBackgroundColor={roles.surface}
        />
      }
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      showsVerticalScrollIndicator={false}
      style={styles.list}
      contentContainerStyle={styles.column}
    />
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  column: { width: '100%', maxWidth: COLUMN.feed, alignSelf: 'center', paddingBottom: PAGE_END },
  head: { paddingTop: SPACING.sm, paddingBottom: SPACING.sm, gap: SPACING.sm },
  search: { marginHorizontal: GUTTER },
  loading: { padding: GUTTER },
});

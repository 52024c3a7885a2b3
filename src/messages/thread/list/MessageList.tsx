import { FlashList, type FlashListRef } from '@shopify/flash-list';
import { useRef, useState } from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  StyleSheet,
  View,
  type ViewInstance,
} from 'react-native';
import { useMinute } from '../../../core/hooks/useMinute';
import { useSteady } from '../../../core/hooks/useSteady';
import { counted } from '../../../core/text/grouped';
import { aboveKeyboard, OnKeyboard } from '../../../device/keyboard';
import { GUTTER, useRoles } from '../../../theme';
import { Button } from '../../../ui/Button';
import { EmptyState, type EmptyStateProps } from '../../../ui/EmptyState';
import { InlineError } from '../../../ui/InlineError';
import { AvatarViewerModal } from '../../../ui/media/AvatarViewerModal';
import { rowNames } from '../../../ui/rowNames';
import { useReadingOrder } from '../../../ui/useReadingOrder';
import { MessageRowView } from '../message/MessageRowView';
import { listEnd, listKeys } from '../message/menuKeys';
import { spoken } from '../message/spoken';
import { SelectionContext, ThreadSceneContext } from '../message/ThreadScene';
import type { MessageAct, Thread, ThreadMessage } from '../thread';
import { Arrival } from './Arrival';
import { DateSep } from './DateSep';
import { DMSkeleton } from './DMSkeleton';
import { fmtDate } from './dates';
import { MessageMenu } from './MessageMenu';
import type { Box } from './menuPlace';
import { createRows, type Row } from './rows';
import { TypingDots } from './TypingDots';
import { useCalm } from './useCalm';
import { useNewBelow } from './useNewBelow';
import { useOlder } from './useOlder';

export interface MessageListProps {
  thread: Thread;
  /** What stands there before anybody has written. */
  empty: Pick<EmptyStateProps, 'icon' | 'title' | 'message'>;
  /** What the menu of a message offers besides an answer. */
  actsFor?: (message: ThreadMessage) => MessageAct[];
  /** Missing while no messages are being chosen. */
  selected?: ReadonlySet<string> | null;
  onSelect?: (selected: ReadonlySet<string>) => void;
  onReply: (message: ThreadMessage) => void;
  onTakeBack: (messageId: string) => void;
}

/** The place stays where it is, at the end the newest is followed. */
const CHAT = { startRenderingFromBottom: true, autoscrollToBottomThreshold: 0.15 };

const renderMessageRow = ({ item }: { item: Row }) => <RowView row={item} />;
/** What a place of the list may be used for again. */
const typeOf = (row: Row) =>
  row.kind === 'message' ? (row.message.event_id ? 'event' : (row.message.message_type ?? 'text')) : row.kind;
const NAMES = rowNames<Row>(({ key }) => key, typeOf);

/** At midnight "Today" becomes "Yesterday", also where nothing else changes. */
function DayHead({ at }: { at: string }) {
  return <DateSep label={fmtDate(at, useMinute())} />;
}

function RowView({ row }: { row: Row }) {
  if (row.kind === 'message') return <MessageRowView row={row} />;
  return (
    <View id={row.key} style={styles.row}>
      {row.kind === 'day' ? <DayHead at={row.at} /> : <TypingDots name={row.name} />}
    </View>
  );
}

/** What was written, the newest at the end. */
export function MessageList(props: MessageListProps) {
  const { thread, empty, actsFor, selected = null, onSelect, onReply, onTakeBack } = props;
  const roles = useRoles();
  const { me, writers, messages, state, isRoom, isStranger } = thread;
  const list = useRef<FlashListRef<Row>>(null);
  const [rowsOf] = useState(createRows);
  const [menu, setMenu] = useState<{ id: string; at: Box } | null>(null);
  const [photo, setPhoto] = useState<string | null>(null);
  const rows = rowsOf(thread);
  const newest = messages.at(-1);
  const newestWriter = newest && newest.sender_id !== me && writers[newest.sender_id];
  const heard = useCalm(!!isRoom, newest, newestWriter ? spoken(newest, newestWriter, false) : '');
  // It goes with its message.
  const inMenu = menu && messages.find(({ id }) => id === menu.id);
  const anchor = useRef<ViewInstance>(null);
  useReadingOrder(anchor, String(rows.length));
  const below = useNewBelow(messages, me, (animated) => void list.current?.scrollToEnd({ animated }));
  const onPlace = useOlder(thread);
  const steady = useSteady({
    onScroll(event: NativeSyntheticEvent<NativeScrollEvent>) {
      below.onScroll(event);
      onPlace(event.nativeEvent.contentOffset.y);
    },
  });

  const acts = useSteady({
    openMenu: ({ id }: ThreadMessage, bubble: ViewInstance | null) =>
      bubble?.measureInWindow((x, y, width, height) => setMenu({ id, at: { x, y, width, height } })),
    toggle(id: string) {
      const next = new Set(selected);
      if (!next.delete(id)) next.add(id);
      onSelect?.(next);
    },
    openPhoto: (message: ThreadMessage) => setPhoto(message.localUri ?? message.media_url ?? null),
    goTo(id: string) {
      const index = rows.findIndex(({ key }) => key === id);
      if (index >= 0) void list.current?.scrollToIndex({ index, animated: true, viewPosition: 0.3 });
    },
    retry: thread.retry,
    takeBack: onTakeBack,
  });
  const scene = { me, isRoom, isStranger, ...acts };

  if (!messages.length && state !== 'ready')
    return state === 'loading' ? (
      <DMSkeleton />
    ) : (
      <View style={styles.fault}>
        <InlineError title="Messages unavailable" onRetry={thread.reload} />
      </View>
    );
  return (
    <ThreadSceneContext value={scene}>
      <SelectionContext value={selected}>
        <View style={styles.fill}>
          {state === 'error' && (
            <InlineError title="Some messages unavailable" onRetry={thread.reload} style={styles.notice} />
          )}
          {rows.length === 0 ? (
            <EmptyState {...empty} />
          ) : (
            <View
              role="log"
              aria-live="off"
              aria-label={thread.label}
              style={styles.fill}
              onLayout={below.onLayout}
              {...listKeys}
            >
              <FlashList
                ref={list}
                renderScrollComponent={aboveKeyboard}
                data={rows}
                ListHeaderComponent={<View ref={anchor} />}
                renderItem={renderMessageRow}
                {...NAMES}
                maintainVisibleContentPosition={CHAT}
                onScroll={steady.onScroll}
                scrollEventThrottle={32}
                contentContainerStyle={styles.content}
                keyboardDismissMode="interactive"
                keyboardShouldPersistTaps="handled"
              />
              <View {...listEnd} />
            </View>
          )}
          <Arrival text={heard} />
          {below.count > 0 && (
            <OnKeyboard>
              <Button
                kind="small"
                icon="arrow-down"
                label={`${below.count} new`}
                accessibilityLabel={`${counted(below.count, 'new message')}. Go to the newest`}
                onPress={below.goToEnd}
                style={[
                  styles.below,
                  { backgroundColor: roles.surface, shadowOpacity: roles.dark ? 0.45 : 0.2 },
                ]}
              />
            </OnKeyboard>
          )}
        </View>
      </SelectionContext>
      {menu && inMenu && (
        <MessageMenu
          at={menu.at}
          isMine={inMenu.sender_id === me}
          reaction={inMenu.reaction}
          onReact={thread.react && ((emoji) => void thread.react?.(menu.id, emoji))}
          acts={[
            { title: 'Reply', icon: 'corner-up-left', onPress: () => onReply(inMenu) },
            ...(actsFor?.(inMenu) ?? []),
          ]}
          onClose={() => setMenu(null)}
        />
      )}
      <AvatarViewerModal visible={!!photo} uri={photo} onClose={() => setPhoto(null)} />
    </ThreadSceneContext>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minHeight: 0 },
  row: { paddingHorizontal: GUTTER },
  fault: { flex: 1, padding: GUTTER },
  notice: { marginHorizontal: GUTTER, marginTop: 8 },
  content: { paddingTop: 8, paddingBottom: 6 },
  below: {
    position: 'absolute',
    bottom: 12,
    alignSelf: 'center',
    shadowColor: '#000',
    shadowOffset: { width: 0, height: 8 },
    shadowRadius: 20,
    elevation: 10,
  },
});

/*
 * Shows a conversation as a scrolling list, with its loading, error and empty states, message
 * menu, photo viewer and button for new messages below. On a render, the thread is turned into
 * rows, which FlashList passes to RowView by kind. Message rows get their data and callbacks
 * through ThreadContext and the selected ids through SelectionContext, not through props. Those
 * callbacks set the state here that opens the menu or photo, or call back to the parent.
 */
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
import { useStableHandlers } from '../../../core/hooks/useStableHandlers';
import { pluralize } from '../../../core/text/numbers';
import { KeyboardFooter, renderChatScrollView } from '../../../device/keyboard';
import { GUTTER, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { EmptyState, type EmptyStateProps } from '../../../ui/EmptyState';
import { InlineError } from '../../../ui/InlineError';
import { listRowKeys } from '../../../ui/listRowKeys';
import { AvatarViewerModal } from '../../../ui/media/AvatarViewerModal';
import { useDomOrder } from '../../../ui/useDomOrder';
import { MessageRowView } from '../message/MessageRowView';
import { messageListEndProps, messageListKeyboardProps } from '../message/messageKeyboard';
import { messageLabelOf } from '../message/messageLabelOf';
import { SelectionContext, ThreadContext } from '../message/ThreadContext';
import type { MessageAction, Thread, ThreadMessage } from '../thread';
import { DateSep } from './DateSep';
import { DMSkeleton } from './DMSkeleton';
import { MessageAnnouncer } from './MessageAnnouncer';
import { MessageMenu } from './MessageMenu';
import type { Rect } from './menuPosition';
import { fmtDate } from './messageDates';
import { createMessageRows, type Row } from './messageRows';
import { TypingDots } from './TypingDots';
import { useAnnouncedText } from './useAnnouncedText';
import { useLoadOlder } from './useLoadOlder';
import { useNewMessagesBelow } from './useNewMessagesBelow';

/**
 * The parent owns the selection, the reply and the draft; the list keeps state just for its open
 * menu and photo.
 */
export interface MessageListProps {
  thread: Thread;
  empty: Pick<EmptyStateProps, 'icon' | 'title' | 'message'>;
  /** Menu actions of a message besides replying. */
  actionsFor?: (message: ThreadMessage) => MessageAction[];
  /** Null or undefined outside the selection mode. */
  selected?: ReadonlySet<string> | null;
  /**
   * Receives a new set with the toggled id added or removed; the set passed as `selected` is not
   * changed.
   */
  onSelect?: (selected: ReadonlySet<string>) => void;
  onReply: (message: ThreadMessage) => void;
  onTakeBack: (messageId: string) => void;
}

/** Keeps the scroll position when messages are added, except at the end, where it follows the newest. */
const KEEP_SCROLL_POSITION = { startRenderingFromBottom: true, autoscrollToBottomThreshold: 0.15 };

/**
 * Defined outside the component so that its identity stays the same between renders.
 */
const renderMessageRow = ({ item }: { item: Row }) => <RowView row={item} />;
/**
 * An event id wins over the message type, and a message without a type counts as "text". Day and
 * typing rows use their kind, so they are never typed as a message.
 */
const rowTypeOf = (row: Row) =>
  row.kind === 'message' ? (row.message.event_id ? 'event' : (row.message.message_type ?? 'text')) : row.kind;
const MESSAGE_ROW_KEYS = listRowKeys<Row>(({ key }) => key, rowTypeOf);

/** Updates "Today" to "Yesterday" at midnight, even if nothing else re-renders. */
function DayHeader({ at }: { at: string }) {
  return <DateSep label={fmtDate(at, useMinute())} />;
}

/**
 * Day and typing rows get their id and side padding here; a message row is returned without this
 * wrapper.
 */
function RowView({ row }: { row: Row }) {
  if (row.kind === 'message') return <MessageRowView row={row} />;
  return (
    <View id={row.key} style={styles.row}>
      {row.kind === 'day' ? <DayHeader at={row.at} /> : <TypingDots name={row.name} />}
    </View>
  );
}

/**
 * All hooks run before the early return for loading and errors, because React needs the same hooks
 * in the same order on every render.
 */
export function MessageList(props: MessageListProps) {
  const { thread, empty, actionsFor, selected = null, onSelect, onReply, onTakeBack } = props;
  const colors = useColors();
  const { me, writers, messages, state, isRoom, isStranger } = thread;
  const list = useRef<FlashListRef<Row>>(null);
  // React calls `createMessageRows` once and keeps the function it returns. That function
  // remembers earlier rows, so creating it on each render would lose the reuse of row objects and
  // of the array.
  const [rowsOf] = useState(createMessageRows);
  // Holds the id instead of the message, so the open menu reads the current version from
  // `messages`, for example after its reaction changes.
  const [menu, setMenu] = useState<{ id: string; at: Rect } | null>(null);
  const [photo, setPhoto] = useState<string | null>(null);
  const rows = rowsOf(thread);
  const newest = messages.at(-1);
  // Falsy for an empty conversation, for the user's own message and while the writer's profile is
  // not loaded; the label passed on is then empty.
  const newestWriter = newest && newest.sender_id !== me && writers[newest.sender_id];
  const announcement = useAnnouncedText(
    !!isRoom,
    newest,
    newestWriter ? messageLabelOf(newest, newestWriter, false) : '',
  );
  // The menu closes when its message is removed.
  const inMenu = menu && messages.find(({ id }) => id === menu.id);
  // An empty view in the list header, which gives `useDomOrder` an element inside the scrolled
  // content. The row count passed with it changes when rows are added or removed.
  const anchor = useRef<ViewInstance>(null);
  useDomOrder(anchor, String(rows.length));
  const below = useNewMessagesBelow(messages, me, (animated) => void list.current?.scrollToEnd({ animated }));
  const onPlace = useLoadOlder(thread);
  // One scroll event serves both the count of new messages below and the loading of older ones, so
  // both calls must stay.
  const stableHandlers = useStableHandlers({
    onScroll(event: NativeSyntheticEvent<NativeScrollEvent>) {
      below.onScroll(event);
      onPlace(event.nativeEvent.contentOffset.y);
    },
  });

  // These handlers reach the rows through the context. They read `selected` and `rows` from a
  // render, so they depend on `useStableHandlers` for current values.
  const acts = useStableHandlers({
    // Measures in window coordinates, because the menu is drawn in an overlay and not inside the
    // list. The menu opens when the measurement arrives; without a bubble nothing happens.
    openMenu: ({ id }: ThreadMessage, bubble: ViewInstance | null) =>
      bubble?.measureInWindow((x, y, width, height) => setMenu({ id, at: { x, y, width, height } })),
    // `delete` returns false if the id was absent, and then it is added. With a and b selected,
    // toggling b leaves a, while toggling c gives a, b and c. Outside the selection mode it starts
    // from an empty set.
    toggle(id: string) {
      const next = new Set(selected);
      if (!next.delete(id)) next.add(id);
      onSelect?.(next);
    },
    // Prefers the local file over the uploaded one; with neither, the viewer stays closed.
    openPhoto: (message: ThreadMessage) => setPhoto(message.localUri ?? message.media_url ?? null),
    // Message rows use the message id as their key, so the id finds the row directly. A message
    // that is not among the loaded rows is ignored. The target lands about a third of the way
    // down, leaving some earlier messages visible above it.
    scrollToMessage(id: string) {
      const index = rows.findIndex(({ key }) => key === id);
      if (index >= 0) void list.current?.scrollToIndex({ index, animated: true, viewPosition: 0.3 });
    },
    retry: thread.retry,
    returnToDraft: onTakeBack,
  });
  const scene = { me, isRoom, isStranger, ...acts };

  // Replaces the whole list only when there is nothing to show. If messages are already there, an
  // error appears as a notice above them instead.
  if (!messages.length && state !== 'ready')
    return state === 'loading' ? (
      <DMSkeleton />
    ) : (
      <View style={styles.fault}>
        <InlineError title="Messages unavailable" onRetry={thread.reload} />
      </View>
    );
  // The empty state depends on the rows and not on the messages: if someone is typing in an empty
  // conversation, the typing row alone brings up the list.
  return (
    <ThreadContext value={scene}>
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
              {...messageListKeyboardProps}
            >
              <FlashList
                ref={list}
                renderScrollComponent={renderChatScrollView}
                data={rows}
                ListHeaderComponent={<View ref={anchor} />}
                renderItem={renderMessageRow}
                {...MESSAGE_ROW_KEYS}
                maintainVisibleContentPosition={KEEP_SCROLL_POSITION}
                onScroll={stableHandlers.onScroll}
                scrollEventThrottle={32}
                contentContainerStyle={styles.content}
                keyboardDismissMode="interactive"
                keyboardShouldPersistTaps="handled"
              />
              <View {...messageListEndProps} />
            </View>
          )}
          <MessageAnnouncer text={announcement} />
          {below.count > 0 && (
            <KeyboardFooter>
              <Button
                kind="small"
                icon="arrow-down"
                label={`${below.count} new`}
                accessibilityLabel={`${pluralize(below.count, 'new message')}. Go to the newest`}
                onPress={below.goToEnd}
                style={[
                  styles.below,
                  { backgroundColor: colors.surface, shadowOpacity: colors.dark ? 0.45 : 0.2 },
                ]}
              />
            </KeyboardFooter>
          )}
        </View>
      </SelectionContext>
      {menu && inMenu && (
        <MessageMenu
          bubbleRect={menu.at}
          isMine={inMenu.sender_id === me}
          reaction={inMenu.reaction}
          onReact={thread.react && ((emoji) => void thread.react?.(menu.id, emoji))}
          actions={[
            { title: 'Reply', icon: 'corner-up-left', onPress: () => onReply(inMenu) },
            ...(actionsFor?.(inMenu) ?? []),
          ]}
          onClose={() => setMenu(null)}
        />
      )}
      <AvatarViewerModal visible={!!photo} uri={photo} onClose={() => setPhoto(null)} />
    </ThreadContext>
  );
}

/**
 * `minHeight: 0` lets the list shrink below its content's height on the web, so that it scrolls
 * instead of growing. `below` is positioned absolutely, so the button covers the list without
 * moving it.
 */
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

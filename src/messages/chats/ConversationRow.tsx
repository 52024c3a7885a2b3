/*
 * Turns one conversation into the props of a PersonRow: name, caption, age, unread mark and online
 * state. The request check comes before the caption, because a pending request must not reveal its
 * text, neither on screen nor in the accessibility label. Being open beside the list overrides the
 * unread mark and removes the divider.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { formatAge } from '../../core/time/ago';
import type { Conversation } from '../../data/messages/messageManager';
import { isOnline } from '../../data/people/isOnline';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { isPendingRequest, isUnread, messagePreviewOf } from './conversations';

/**
 * Also sets where the divider starts. The skeleton in ConversationList repeats this number, so
 * change both together.
 */
const AVATAR_SIZE = 52;

interface Props {
  conversation: Conversation;
  userId: string;
  /** The conversation is open beside the list. */
  isOpen: boolean;
  /**
   * Shared by the rows. A new Date gets past the memo, which is how ages and online marks move on
   * without a new message.
   */
  now: Date;
  onPress: (conversation: Conversation) => void;
}

/** Memoized: a new message re-renders only its own row. */
export const ConversationRow = memo(function ConversationRow({
  conversation,
  userId,
  isOpen,
  now,
  onPress,
}: Props) {
  const colors = useColors();
  const { partner, created_at } = conversation;
  const name =
    partner.is_deleted || !partner.username ? partner.username || 'Unknown' : `@${partner.username}`;
  const age = formatAge(created_at, now.getTime());
  // The open conversation doesn't show as unread, even while its `has_unread` is still true.
  const unread = !isOpen && isUnread(conversation);
  const isRequest = isPendingRequest(conversation, userId);
  // A deleted partner's request loses the bell text but still reads 'Message request', so its body
  // stays hidden too.
  const isNewRequest = isRequest && !partner.is_deleted;
  // The text of a request stays hidden in the list.
  const preview = isRequest ? 'Message request' : messagePreviewOf(conversation, userId);
  return (
    <View style={styles.frame}>
      <PersonRow
        avatar={{
          name: partner.username,
          url: partner.avatar_url,
          size: AVATAR_SIZE,
          online: isOnline(partner, now),
        }}
        title={name}
        caption={isNewRequest ? '🔔 Wants to link up' : preview}
        captionColor={isNewRequest ? 'primaryInk' : undefined}
        time={age}
        unread={unread}
        selected={isOpen}
        onPress={() => onPress(conversation)}
        accessibilityLabel={[name, unread && 'unread', isNewRequest ? 'wants to link up' : preview, age]
          .filter(Boolean)
          .join(', ')}
        accessibilityHint="Double-tap to open conversation"
        inset={GUTTER - INSET}
      />
      {!isOpen && <View style={[styles.line, { backgroundColor: colors.line }]} />}
    </View>
  );
});

/**
 * Split off from GUTTER: the frame pads by INSET and PersonRow gets the rest, which add up to
 * GUTTER.
 */
const INSET = SPACING.sm;

const styles = StyleSheet.create({
  frame: { paddingHorizontal: INSET },
  line: { position: 'absolute', left: GUTTER + AVATAR_SIZE + ROW_GAP, right: 0, bottom: 0, height: 1 },
});

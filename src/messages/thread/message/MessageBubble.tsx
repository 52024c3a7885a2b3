/*
 * Turns a message row into its bubble. What the message holds is first reduced to a few flags, and
 * these pick the parts, their colors and how the bubble is exposed to screen readers. Each way to
 * the menu, be it a long press, an accessibility action or the handler given to
 * messageKeyboardProps, runs through openOwnMenu, which keeps unsent messages out. Children such
 * as MessagePhoto take the long press props from LongPressContext, because they receive the touch
 * instead of the bubble.
 */
import { useRef } from 'react';
import { type GestureResponderEvent, Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { haptics } from '../../../device/haptics';
import { SPACING, useColors } from '../../../theme';
import { Text } from '../../../ui/Text';
import type { MessageRow } from '../list/messageRows';
import { BUBBLE_GAP, bubbleStyles } from './bubbleStyles';
import { ignoreLongPressRelease } from './ignoreLongPressRelease';
import { MessageMeta } from './MessageMeta';
import { MessagePhoto } from './MessagePhoto';
import { MessageText } from './MessageText';
import { messageKeyboardProps, noTextSelection } from './messageKeyboard';
import { messageLabelOf } from './messageLabelOf';
import { openSharedEvent } from './openSharedEvent';
import { openTextLink } from './openTextLink';
import { ReplyQuote } from './ReplyQuote';
import { SharedEventCard } from './SharedEventCard';
import { SHARED_LOCATION_TEXT, SharedLocation } from './SharedLocation';
import { splitLinks } from './splitLinks';
import { LongPressContext, useThreadContext } from './ThreadContext';
import { VibeCard } from './VibeCard';

/**
 * Shorter than React Native's default of 500 ms.
 */
const LONG_PRESS_MS = 350;
/** Distance that a reaction extends beyond the bubble. */
const REACTION_OVERHANG = 12;

/**
 * The parts don't exclude each other: a shared event or a photo can have a quote above it and text
 * below. Only a vibe card, and a location with the standard text, suppress the text.
 */
export function MessageBubble({ row }: { row: MessageRow }) {
  const colors = useColors();
  const { me, openMenu } = useThreadContext();
  const { message, writer, quoted, isFirst, isLast } = row;
  const bubble = useRef<ViewInstance>(null);
  const { body, message_type: type, latitude, longitude, event_id: eventId, reaction } = message;
  const isMine = message.sender_id === me;
  // Own bubbles are filled with the primary color, so their text needs the color made for that
  // background.
  const ink = isMine ? colors.onPrimary : colors.text;
  // Needs both coordinates, and 0 counts as none. With 0, 0 the message falls back to its body as
  // text.
  const isPlace = type === 'location' && !!latitude && !!longitude;
  // During the upload there is no media_url, but sending is set, so the photo appears at once. It
  // also stays after a failure, as 'failed' is truthy too.
  const isPhoto = type === 'image' && (!!message.media_url || !!message.sending);
  // A card without a body has nothing to draw; only the time is left then.
  const isCard = type === 'vibe_card' && !!body;

  // iOS: VoiceOver treats the bubble as one element, so links inside it need accessibility actions.
  const links = splitLinks(body ?? '').flatMap(({ text, link }) =>
    link ? { name: link, label: `Open ${text}` } : [],
  );

  // The menu is for stored messages. While sending is 'waiting' or 'failed' this returns before
  // the haptic feedback, so nothing hints at a menu.
  const openOwnMenu = () => {
    if (message.sending) return;
    haptics.medium();
    openMenu(message, bubble.current);
  };

  // Used on the bubble and passed on by context, so that holding a photo opens the same menu after
  // the same delay.
  const longPressProps = {
    delayLongPress: LONG_PRESS_MS,
    // The release has to be dealt with for every long press, so this comes before openOwnMenu,
    // which may return early.
    onLongPress(press: GestureResponderEvent) {
      ignoreLongPressRelease(press);
      openOwnMenu();
    },
  };

  // An accessible element hides its children from VoiceOver, so the bubble is one only if it has
  // no quote, location, photo, card or event inside. Action names other than 'longpress' are link
  // addresses and are opened as they are. The order of the styles counts: the reaction's
  // marginBottom comes last and replaces the 2 from goesOn, otherwise the next bubble would run
  // into the overhanging reaction.
  return (
    <LongPressContext value={longPressProps}>
      <Pressable
        ref={bubble}
        role="group"
        aria-label={messageLabelOf(message, writer, isMine)}
        {...{ 'aria-roledescription': 'message' }}
        accessible={!quoted.length && !isPlace && !isPhoto && !isCard && !eventId}
        accessibilityActions={[{ name: 'longpress', label: 'Message options' }, ...links]}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          actionName === 'longpress' ? openOwnMenu() : void openTextLink(actionName)
        }
        {...longPressProps}
        {...messageKeyboardProps(openOwnMenu)}
        style={[
          bubbleStyles.bubble,
          isMine ? bubbleStyles.mine : bubbleStyles.theirs,
          styles.bubble,
          !isFirst && styles.follows,
          !isLast && styles.goesOn,
          message.isPinned && { borderWidth: 1, borderColor: colors.primary },
          noTextSelection,
          { backgroundColor: isMine ? colors.primary : colors.fill },
          !!reaction && { marginBottom: BUBBLE_GAP / 2 + REACTION_OVERHANG },
        ]}
      >
        {quoted.length > 0 && <ReplyQuote quoted={quoted} quotedWriter={row.quotedWriter} isMine={isMine} />}
        {isPhoto && <MessagePhoto message={message} from={writer?.name ?? 'Raroz'} />}
        {!!eventId && <SharedEventCard evId={eventId} onPress={(event) => openSharedEvent(eventId, event)} />}
        {isPlace && <SharedLocation {...{ latitude, longitude, isMine }} />}
        {isCard && <VibeCard text={body} senderId={message.sender_id} isMine={isMine} />}
        <View style={[styles.words, !!reaction && styles.free]}>
          {!!body && !isCard && !(isPlace && body === SHARED_LOCATION_TEXT) && (
            <MessageText
              text={body}
              writingStyle={writer?.writingStyle}
              color={ink}
              linkColor={isMine ? colors.onPrimary : colors.primaryInk}
            />
          )}
          <MessageMeta message={message} isMine={isMine} color={isMine ? ink : colors.muted} />
        </View>
        {!!reaction && (
          <View
            style={[styles.reaction, { backgroundColor: colors.surface, borderColor: colors.background }]}
          >
            <Text style={styles.emoji} accessibilityLabel={`Reaction: ${reaction}`}>
              {reaction}
            </Text>
          </View>
        )}
      </Pressable>
    </LongPressContext>
  );
}

/**
 * Worked through for the reaction: of its 24 points 12 overhang the bubble and 12 cover its lower
 * end. The bottom padding of 16 in free thus keeps the time 4 points clear of it.
 */
const styles = StyleSheet.create({
  bubble: { maxWidth: '100%', cursor: 'auto' },
  // Smaller gap to the previous message of the same writer.
  follows: { marginTop: 2 },
  goesOn: { marginBottom: 2, borderBottomLeftRadius: 20, borderBottomRightRadius: 20 },
  words: { paddingHorizontal: SPACING.md, paddingTop: 7, paddingBottom: 8 },
  // Leaves room for the reaction, which would cover the time.
  free: { paddingBottom: 16 },
  reaction: {
    position: 'absolute',
    right: 8,
    bottom: -REACTION_OVERHANG,
    minWidth: 32,
    height: 24,
    paddingHorizontal: 6,
    borderRadius: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  emoji: { fontSize: 14, lineHeight: 20 },
});

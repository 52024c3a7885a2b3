/*
 * Draws one message of a thread as a pressable bubble. Flags derived from the message decide which
 * parts stack up inside: quote, photo, event card, place or card, then the words and the line with
 * the time. A long press, the screen reader's action and the props from menuKeys share one
 * function that opens the message menu. The long press props also go down through HoldContext, so
 * pressable parts inside the bubble can answer a hold in the same way.
 */
import { useRef } from 'react';
import { type GestureResponderEvent, Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { haptics } from '../../../device/haptics';
import { SPACING, useRoles } from '../../../theme';
import { Text } from '../../../ui/Text';
import type { MessageRow } from '../list/rows';
import { BUBBLE_GAP, bubbleStyles } from './bubbleStyles';
import { MessageMeta } from './MessageMeta';
import { MessageWords } from './MessageWords';
import { menuKeys, noPicking } from './menuKeys';
import { openShared } from './openShared';
import { openTextLink } from './openTextLink';
import { ownLift } from './ownLift';
import { Photo } from './Photo';
import { Place, SHARED_PLACE } from './Place';
import { ReplyQuote } from './ReplyQuote';
import { SharedEventCard } from './SharedEventCard';
import { spoken } from './spoken';
import { HoldContext, useScene } from './ThreadScene';
import { textParts } from './textParts';
import { VibeCard } from './VibeCard';

/**
 * Milliseconds until a press counts as a hold; React Native waits 500 by default.
 */
const HOLD_MS = 350;
/** A reaction hangs over the bubble's edge. */
const HANGING = 12;

/** One message. */
export function Bubble({ row }: { row: MessageRow }) {
  const roles = useRoles();
  const { me, openMenu } = useScene();
  const { message, writer, quoted, isFirst, isLast } = row;
  // Handed to openMenu together with the message, so the menu knows which view it belongs to.
  const bubble = useRef<ViewInstance>(null);
  const { body, message_type: type, latitude, longitude, event_id: eventId, reaction } = message;
  const isMine = message.sender_id === me;
  const ink = isMine ? roles.onPrimary : roles.text;
  // A coordinate of 0 counts as missing. A location at 0, 0 therefore gets no map part and shows
  // its body as plain words.
  const isPlace = type === 'location' && !!latitude && !!longitude;
  // A photo on its way has no media_url yet, so a set sending is enough. An image with neither
  // draws no photo.
  const isPhoto = type === 'image' && (!!message.media_url || !!message.sending);
  const isCard = type === 'vibe_card' && !!body;

  // An iPhone's screen reader reads the bubble as one, and reaches nothing in it.
  const links = textParts(body ?? '').flatMap(({ text, link }) =>
    link ? { name: link, label: `Open ${text}` } : [],
  );

  // Both 'waiting' and 'failed' are truthy, so a message that is not stored yet gives neither a
  // buzz nor a menu.
  const openOwnMenu = () => {
    if (message.sending) return;
    haptics.medium();
    openMenu(message, bubble.current);
  };

  // One object for two uses: spread on the bubble itself and shared by context. The innermost
  // pressable takes the touch, so a part with its own onPress needs these props too.
  const hold = {
    delayLongPress: HOLD_MS,
    // ownLift gets the press first, even when openOwnMenu then returns early because the message
    // is still sending.
    onLongPress(press: GestureResponderEvent) {
      ownLift(press);
      openOwnMenu();
    },
  };

  // The bubble is a single screen reader element only while it holds nothing but words; with a
  // quote, place, photo, card or event the parts must stay reachable on their own. An action is
  // named either 'longpress' or by a link's address, which goes straight to openTextLink. In the
  // style list later entries win: the margin for a reaction has to follow goesOn, or its
  // marginBottom of 2 would leave the reaction no room.
  return (
    <HoldContext value={hold}>
      <Pressable
        ref={bubble}
        role="group"
        aria-label={spoken(message, writer, isMine)}
        {...{ 'aria-roledescription': 'message' }}
        accessible={!quoted.length && !isPlace && !isPhoto && !isCard && !eventId}
        accessibilityActions={[{ name: 'longpress', label: 'Message options' }, ...links]}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          actionName === 'longpress' ? openOwnMenu() : void openTextLink(actionName)
        }
        {...hold}
        {...menuKeys(openOwnMenu)}
        style={[
          bubbleStyles.bubble,
          isMine ? bubbleStyles.mine : bubbleStyles.theirs,
          styles.bubble,
          !isFirst && styles.follows,
          !isLast && styles.goesOn,
          message.isPinned && { borderWidth: 1, borderColor: roles.primary },
          noPicking,
          { backgroundColor: isMine ? roles.primary : roles.fill },
          !!reaction && { marginBottom: BUBBLE_GAP / 2 + HANGING },
        ]}
      >
        {quoted.length > 0 && <ReplyQuote quoted={quoted} quotedWriter={row.quotedWriter} isMine={isMine} />}
        {isPhoto && <Photo message={message} from={writer?.name ?? 'Raroz'} />}
        {!!eventId && <SharedEventCard evId={eventId} onPress={(event) => openShared(eventId, event)} />}
        {isPlace && <Place {...{ latitude, longitude, isMine }} />}
        {isCard && <VibeCard text={body} senderId={message.sender_id} isMine={isMine} />}
        <View style={[styles.words, !!reaction && styles.free]}>
          {!!body && !isCard && !(isPlace && body === SHARED_PLACE) && (
            <MessageWords
              text={body}
              writingStyle={writer?.writingStyle}
              color={ink}
              linkColor={isMine ? roles.onPrimary : roles.primaryInk}
            />
          )}
          <MessageMeta message={message} isMine={isMine} color={isMine ? ink : roles.muted} />
        </View>
        {!!reaction && (
          <View style={[styles.reaction, { backgroundColor: roles.surface, borderColor: roles.background }]}>
            <Text style={styles.emoji} accessibilityLabel={`Reaction: ${reaction}`}>
              {reaction}
            </Text>
          </View>
        )}
      </Pressable>
    </HoldContext>
  );
}

/**
 * The reaction is 24 high and hangs 12 below the edge, so 12 lie inside the bubble. With the 16 of
 * free, 4 remain between it and the time.
 */
const styles = StyleSheet.create({
  bubble: { maxWidth: '100%', cursor: 'auto' },
  // Close to the one of the same writer above, and below.
  follows: { marginTop: 2 },
  goesOn: { marginBottom: 2, borderBottomLeftRadius: 20, borderBottomRightRadius: 20 },
  words: { paddingHorizontal: SPACING.md, paddingTop: 7, paddingBottom: 8 },
  // The time stays readable above it.
  free: { paddingBottom: 16 },
  reaction: {
    position: 'absolute',
    right: 8,
    bottom: -HANGING,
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

import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { IconButton } from '../../ui/IconButton';
import { PictureLabel } from '../../ui/PictureLabel';
import { useWindow } from '../../ui/useWindow';
import { getCategoryColor, getEventCategoryLabel } from '../categories';
import { eventMedia } from '../eventMedia';
import { MatchVersus } from '../matchCard/MatchVersus';
import { useMatch } from '../matchCard/useMatch';
import { HeartBurst } from '../media/HeartBurst';
import { MediaViewer } from '../media/MediaViewer';
import { TitleCover } from '../TitleCover';
import { CountdownLabel } from './CountdownLabel';
import { cardLabel, cardTitle, tourLabel } from './cardText';
import type { EventCardProps } from './props';

const HOLD_MS = 400;
const MATCH_HEIGHT = 168;
const POSTER = 3 / 4;
const PHOTO = 4 / 3;
/** Of the window's height. */
const TALLEST = 0.35;

interface CardPictureProps extends EventCardProps {
  width: number;
  /** It takes the height that the card leaves, but never less than this; without it, its own. */
  least?: number;
  /** Stands beside the text and is as tall as it. */
  isBeside: boolean;
  isFaded: boolean;
}

/** The card's picture, or its two teams, with what is written on it. */
export function CardPicture({
  event,
  width,
  least,
  isBeside,
  isFaded,
  isSaved,
  heartBurst,
  ...card
}: CardPictureProps) {
  const { userId } = card;
  const roles = useRoles();
  const [sparks, setSparks] = useState(0);
  // Double taps from before this card was drawn are over.
  const [seen] = useState(heartBurst);
  const [heartDone, setHeartDone] = useState(heartBurst);
  const fills = least !== undefined;
  const tallest = Math.round(TALLEST * useWindow().height);
  const match = useMatch(event);
  const title = cardTitle(event);
  const tour = match ? '' : tourLabel(event);

  const press = {
    accessibilityRole: 'button' as const,
    accessibilityLabel: cardLabel(event),
    onPress: () => card.onImageTap(event),
    onPressIn: card.onCardPressIn,
    onPressOut: card.onCardPressOut,
    onLongPress: (touch: Parameters<typeof card.onImageLongPress>[1]) => card.onImageLongPress(event, touch),
    delayLongPress: HOLD_MS,
  };

  const save = (
    <View>
      <IconButton
        kind={isSaved ? 'solid' : 'scrim'}
        icon="bookmark"
        size={40}
        label={`${isSaved ? 'Remove bookmark' : 'Bookmark event'}: ${title}`}
        selected={isSaved}
        onPress={() => {
          if (!isSaved && userId) setSparks(sparks + 1);
          card.onBookmark(event.id);
        }}
      />
      <GlitterBurst trigger={sparks} size={90} colors={[roles.primary, '#fde047', '#ffffff', '#a78bfa']} />
    </View>
  );
  const countdown = <CountdownLabel event={event} />;
  const color = event.category_color || getCategoryColor(event.category);
  const ratio = event.poster_mode ? POSTER : PHOTO;

  return (
    <View
      style={[
        styles.frame,
        { width },
        // Phones heed no basis in a card that takes its height from its content.
        fills && !isBeside && { flexGrow: 1, minHeight: least },
        isBeside && [styles.beside, { minHeight: match ? MATCH_HEIGHT : Math.min(width / ratio, tallest) }],
      ]}
    >
      {match ? (
        <Pressable {...press} style={[styles.match, fills && StyleSheet.absoluteFill]}>
          <MatchVersus match={match} height={MATCH_HEIGHT} fills={fills} />
        </Pressable>
      ) : (
        <MediaViewer
          eventId={event.id}
          media={eventMedia(event)}
          containerWidth={width}
          aspectRatio={ratio}
          fitToImage
          maxHeight={tallest}
          fills={fills}
          isPoster={!!event.poster_mode}
          isFaded={isFaded}
          cover={<TitleCover title={title} color={color} width={width} />}
          press={press}
          topEnd={save}
          // Beside the title it stands anyway.
          bottomStart={!event.poster_mode && countdown}
          onAuthRequired={() => card.onAuthRequired(event.id)}
        />
      )}
      <View style={styles.topStart}>
        {!!event.category && <PictureLabel label={getEventCategoryLabel(event)} color={color} />}
        {!!tour && <PictureLabel label={tour} />}
      </View>
      {match && (
        <>
          <View style={styles.topEnd}>{save}</View>
          <View style={styles.bottom}>
            <View>{countdown}</View>
          </View>
        </>
      )}
      {heartBurst > seen && heartBurst > heartDone && (
        <HeartBurst key={heartBurst} size={108} onComplete={() => setHeartDone(heartBurst)} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { margin: 7, marginBottom: 0 },
  beside: { marginBottom: 7 },
  match: { borderRadius: 14, overflow: 'hidden' },
  topStart: { position: 'absolute', top: 10, left: 10, right: 100, gap: 6, pointerEvents: 'none' },
  topEnd: { position: 'absolute', top: SPACING.sm, right: SPACING.sm },
  // Between the two names.
  bottom: {
    position: 'absolute',
    bottom: 10,
    left: 0,
    right: 0,
    alignItems: 'center',
    pointerEvents: 'none',
  },
});

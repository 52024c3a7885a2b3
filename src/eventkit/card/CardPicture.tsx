import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { over, SPACING, useRoles } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { PictureLabel } from '../../ui/PictureLabel';
import { useWindow } from '../../ui/useWindow';
import { getCategoryColor, getEventCategoryLabel } from '../categories';
import { eventMedia } from '../eventMedia';
import { MatchVersus } from '../matchCard/MatchVersus';
import { useMatch } from '../matchCard/useMatch';
import { HeartBurst } from '../media/HeartBurst';
import { MediaViewer, type ViewerParts } from '../media/MediaViewer';
import { TitleCover } from '../TitleCover';
import { cardLabel, cardTitle, tourLabel } from './cardText';
import { HostColumn } from './HostColumn';
import { HostStrip } from './HostStrip';
import type { EventCardProps } from './props';

const HOLD_MS = 400;
const MATCH = 168;
/** Sizes the crests, which stay clear of the category above them. */
const TEAMS = 144;
const STRIP = 44;
const POSTER = 3 / 4;
const PHOTO = 4 / 3;
/** The narrowest column of the host beside a poster. */
const HOST = 92;
/** Of the window's height. */
const TALLEST = 0.48;
const BLUR = 20;

interface CardPictureProps extends EventCardProps {
  width: number;
  /** Takes the height that the card leaves, but never less than this; its own without it. */
  least?: number;
  /** Beside the text of a wide card. */
  isBeside: boolean;
  isFaded: boolean;
}

/** The card's picture or its two teams, with the host and the buttons that belong to it. */
export function CardPicture({ width, least, isBeside, isFaded, ...card }: CardPictureProps) {
  const { event, heartBurst } = card;
  // Double taps from before this card was rendered are over.
  const [seen] = useState(heartBurst);
  const [heartDone, setHeartDone] = useState(heartBurst);
  const fills = least !== undefined;
  const window = useWindow();
  const match = useMatch(event);
  const isPoster = !!event.poster_mode && !match;
  const color = event.category_color || getCategoryColor(event.category);
  const tour = match ? '' : tourLabel(event);
  const tallest = Math.round(Math.min(TALLEST * window.height, (width - HOST) / POSTER));

  const press = {
    accessibilityRole: 'button' as const,
    accessibilityLabel: cardLabel(event),
    onPress: () => card.onImageTap(event),
    onPressIn: card.onCardPressIn,
    onPressOut: card.onCardPressOut,
    onLongPress: (touch: Parameters<typeof card.onImageLongPress>[1]) => card.onImageLongPress(event, touch),
    delayLongPress: HOLD_MS,
  };
  const save = isBeside ? null : <SaveButton {...card} />;
  const arrange = (parts: ViewerParts) =>
    isPoster ? (
      <Poster {...parts} source={eventMedia(event)[0]?.url} isBeside={isBeside} maxWidth={width - HOST}>
        <HostColumn
          {...card}
          top={
            <>
              {save}
              {parts.counter}
            </>
          }
          bottom={parts.controls}
        />
      </Poster>
    ) : (
      <>
        {parts.pages}
        <View style={styles.topEnd}>
          {parts.counter}
          {save}
        </View>
        {isBeside ? (
          <View style={styles.corner}>{parts.controls}</View>
        ) : (
          <HostStrip {...card} end={parts.controls} />
        )}
      </>
    );
  const height = match ? MATCH + STRIP : isPoster ? tallest : Math.round(width / PHOTO);
  const ownHeight = isBeside ? { minHeight: isPoster ? width / POSTER + STRIP : height } : { height };

  return (
    <View
      style={[
        styles.frame,
        { width },
        isBeside && styles.beside,
        // Phones ignore a flexBasis in a card that takes its height from its content.
        fills && !isBeside ? { flexGrow: 1, minHeight: least } : ownHeight,
      ]}
    >
      <View style={StyleSheet.absoluteFill}>
        {match ? (
          <>
            <Pressable {...press} style={[StyleSheet.absoluteFill, styles.match]}>
              <MatchVersus match={match} height={TEAMS} foot={isBeside ? 0 : STRIP} fills />
            </Pressable>
            <View style={styles.topEnd}>{save}</View>
            {!isBeside && <HostStrip {...card} end={null} />}
          </>
        ) : (
          <MediaViewer
            eventId={event.id}
            media={eventMedia(event)}
            containerWidth={isPoster ? Math.min(width - HOST, (least ?? tallest) * POSTER) : width}
            aspectRatio={isPoster ? POSTER : PHOTO}
            resizeMode={isPoster ? 'contain' : 'cover'}
            fitToImage
            isPoster={isPoster}
            isFaded={isFaded}
            cover={
              <TitleCover title={cardTitle(event)} color={color} width={width} foot={isPoster ? 0 : STRIP} />
            }
            press={press}
            arrange={arrange}
            hasControlsBeside={isPoster && isBeside}
            onAuthRequired={() => card.onAuthRequired(event.id)}
          />
        )}
      </View>
      {!isPoster && (
        <View style={styles.topStart}>
          {!!event.category && <PictureLabel label={getEventCategoryLabel(event)} color={color} />}
          {!!tour && <PictureLabel label={tour} />}
        </View>
      )}
      {heartBurst > seen && heartBurst > heartDone && (
        <HeartBurst key={heartBurst} size={108} onComplete={() => setHeartDone(heartBurst)} />
      )}
    </View>
  );
}

interface PosterProps extends ViewerParts {
  source?: string | null;
  isBeside: boolean;
  maxWidth: number;
  /** Stands beside the poster. */
  children: ReactNode;
}

/** The whole poster; on phones on its own blurred copy, which holds the host. */
function Poster({ pages, ratio, controls, source, isBeside, maxWidth, children }: PosterProps) {
  const roles = useRoles();
  if (isBeside)
    return (
      <View style={styles.stack}>
        {pages}
        <View style={styles.strip}>{controls}</View>
      </View>
    );
  return (
    <View style={[styles.ground, { backgroundColor: over(roles.tint, roles.surface) }]}>
      {!!source && <SmartImage source={source} blurRadius={BLUR} style={StyleSheet.absoluteFill} />}
      {!!source && <View style={[StyleSheet.absoluteFill, styles.dark]} />}
      <View style={styles.row}>
        <View style={{ height: '100%', aspectRatio: source ? ratio : POSTER, maxWidth }}>{pages}</View>
        {children}
      </View>
    </View>
  );
}

/** Bookmarks the event. */
export function SaveButton({
  event,
  userId,
  isSaved,
  onBookmark,
  isPlain,
}: Pick<EventCardProps, 'event' | 'userId' | 'isSaved' | 'onBookmark'> & { isPlain?: boolean }) {
  const roles = useRoles();
  const [sparks, setSparks] = useState(0);
  return (
    <View>
      <IconButton
        kind={isSaved ? 'solid' : isPlain ? 'fill' : 'scrim'}
        icon="bookmark"
        size={40}
        label={`${isSaved ? 'Remove bookmark' : 'Bookmark event'}: ${cardTitle(event)}`}
        selected={isSaved}
        onPress={() => {
          if (!isSaved && userId) setSparks(sparks + 1);
          onBookmark(event.id);
        }}
      />
      <GlitterBurst trigger={sparks} size={90} colors={[roles.primary, '#fde047', '#ffffff', '#a78bfa']} />
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { margin: 7, marginBottom: 0 },
  beside: { marginBottom: 7 },
  match: { borderRadius: 14, overflow: 'hidden' },
  topStart: { position: 'absolute', top: 10, left: 10, right: 100, gap: 6, pointerEvents: 'none' },
  topEnd: {
    position: 'absolute',
    top: SPACING.sm,
    right: SPACING.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    pointerEvents: 'box-none',
  },
  corner: { position: 'absolute', right: 4, bottom: 4 },
  ground: { flex: 1, borderRadius: 14, overflow: 'hidden' },
  dark: { backgroundColor: 'rgba(0,0,0,0.62)' },
  row: { position: 'absolute', inset: 0, flexDirection: 'row' },
  stack: { flex: 1 },
  strip: { height: STRIP, alignItems: 'flex-end', marginRight: 4 },
});

import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { blendOver, SPACING, useColors } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { PictureLabel } from '../../ui/PictureLabel';
import { useWindow } from '../../ui/useWindow';
import { getCategoryColor, getEventCategoryLabel } from '../categories';
import { eventMedia } from '../eventMedia';
import { MatchVersus } from '../matchCard/MatchVersus';
import { useEventMatch } from '../matchCard/useEventMatch';
import { HeartBurst } from '../media/HeartBurst';
import { MediaViewer, type MediaViewerElements } from '../media/MediaViewer';
import { TitleCover } from '../TitleCover';
import { cardLabel, cardTitle, tourLabel } from './cardText';
import { HostColumn } from './HostColumn';
import { HostStrip } from './HostStrip';
import type { EventCardProps } from './props';

const LONG_PRESS_MS = 400;
const MATCH_CARD_HEIGHT = 168;
/** The size of the crests is based on this height, which leaves space for the category above them. */
const MATCH_CREST_HEIGHT = 144;
const HOST_STRIP_HEIGHT = 44;
const POSTER_ASPECT_RATIO = 3 / 4;
const PHOTO_ASPECT_RATIO = 4 / 3;
const HOST_COLUMN_MIN_WIDTH = 92;
/** Maximum height of a poster, as a share of the window height. */
const MAX_WINDOW_SHARE = 0.48;
const BLUR_RADIUS = 20;

interface CardPictureProps extends EventCardProps {
  width: number;
  /**
   * Minimum height if the picture fills the space left by the card. Without it, the picture has its own
   * height.
   */
  minHeight?: number;
  /** True if the picture is beside the text of a wide card. */
  isSideBySide: boolean;
  isFaded: boolean;
}

/** Shows the card's picture or match, the host and the media buttons. */
export function CardPicture({ width, minHeight, isSideBySide, isFaded, ...card }: CardPictureProps) {
  const { event, heartBurst } = card;
  // Ignore double taps from before this card was mounted.
  const [initialBursts] = useState(heartBurst);
  const [heartDone, setHeartDone] = useState(heartBurst);
  const fillsHeight = minHeight !== undefined;
  const windowSize = useWindow();
  const match = useEventMatch(event);
  const isPoster = !!event.poster_mode && !match;
  const color = event.category_color || getCategoryColor(event.category);
  const tour = match ? '' : tourLabel(event);
  const maxPictureHeight = Math.round(
    Math.min(MAX_WINDOW_SHARE * windowSize.height, (width - HOST_COLUMN_MIN_WIDTH) / POSTER_ASPECT_RATIO),
  );

  const press = {
    accessibilityRole: 'button' as const,
    accessibilityLabel: cardLabel(event),
    onPress: () => card.onImageTap(event),
    onPressIn: card.onCardPressIn,
    onPressOut: card.onCardPressOut,
    onLongPress: (touch: Parameters<typeof card.onImageLongPress>[1]) => card.onImageLongPress(event, touch),
    delayLongPress: LONG_PRESS_MS,
  };
  const save = isSideBySide ? null : <BookmarkButton {...card} />;
  const renderElements = (parts: MediaViewerElements) =>
    isPoster ? (
      <Poster
        {...parts}
        source={eventMedia(event)[0]?.url}
        isSideBySide={isSideBySide}
        maxWidth={width - HOST_COLUMN_MIN_WIDTH}
      >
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
        {isSideBySide ? (
          <View style={styles.corner}>{parts.controls}</View>
        ) : (
          <HostStrip {...card} end={parts.controls} />
        )}
      </>
    );
  const height = match
    ? MATCH_CARD_HEIGHT + HOST_STRIP_HEIGHT
    : isPoster
      ? maxPictureHeight
      : Math.round(width / PHOTO_ASPECT_RATIO);
  const ownHeight = isSideBySide
    ? { minHeight: isPoster ? width / POSTER_ASPECT_RATIO + HOST_STRIP_HEIGHT : height }
    : { height };

  return (
    <View
      style={[
        styles.frame,
        { width },
        isSideBySide && styles.beside,
        // iOS and Android ignore `flexBasis` if the card's height depends on its content.
        fillsHeight && !isSideBySide ? { flexGrow: 1, minHeight } : ownHeight,
      ]}
    >
      <View style={StyleSheet.absoluteFill}>
        {match ? (
          <>
            <Pressable {...press} style={[StyleSheet.absoluteFill, styles.match]}>
              <MatchVersus
                match={match}
                height={MATCH_CREST_HEIGHT}
                bottomSpace={isSideBySide ? 0 : HOST_STRIP_HEIGHT}
                fillsHeight
              />
            </Pressable>
            <View style={styles.topEnd}>{save}</View>
            {!isSideBySide && <HostStrip {...card} end={null} />}
          </>
        ) : (
          <MediaViewer
            eventId={event.id}
            media={eventMedia(event)}
            containerWidth={
              isPoster
                ? Math.min(
                    width - HOST_COLUMN_MIN_WIDTH,
                    (minHeight ?? maxPictureHeight) * POSTER_ASPECT_RATIO,
                  )
                : width
            }
            aspectRatio={isPoster ? POSTER_ASPECT_RATIO : PHOTO_ASPECT_RATIO}
            resizeMode={isPoster ? 'contain' : 'cover'}
            fitToImage
            isPoster={isPoster}
            isFaded={isFaded}
            cover={
              <TitleCover
                title={cardTitle(event)}
                color={color}
                width={width}
                bottomSpace={isPoster ? 0 : HOST_STRIP_HEIGHT}
              />
            }
            press={press}
            arrange={renderElements}
            hasControlsBeside={isPoster && isSideBySide}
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
      {heartBurst > initialBursts && heartBurst > heartDone && (
        <HeartBurst key={heartBurst} size={108} onComplete={() => setHeartDone(heartBurst)} />
      )}
    </View>
  );
}

interface PosterProps extends MediaViewerElements {
  source?: string | null;
  isSideBySide: boolean;
  maxWidth: number;
  /** Shown next to the poster. */
  children: ReactNode;
}

/** Shows the whole poster. On phones, a blurred copy fills the space behind the host. */
function Poster({ pages, ratio, controls, source, isSideBySide, maxWidth, children }: PosterProps) {
  const colors = useColors();
  if (isSideBySide)
    return (
      <View style={styles.stack}>
        {pages}
        <View style={styles.strip}>{controls}</View>
      </View>
    );
  return (
    <View style={[styles.ground, { backgroundColor: blendOver(colors.tint, colors.surface) }]}>
      {!!source && <SmartImage source={source} blurRadius={BLUR_RADIUS} style={StyleSheet.absoluteFill} />}
      {!!source && <View style={[StyleSheet.absoluteFill, styles.dark]} />}
      <View style={styles.row}>
        <View style={{ height: '100%', aspectRatio: source ? ratio : POSTER_ASPECT_RATIO, maxWidth }}>
          {pages}
        </View>
        {children}
      </View>
    </View>
  );
}

export function BookmarkButton({
  event,
  userId,
  isSaved,
  onBookmark,
  isPlain,
}: Pick<EventCardProps, 'event' | 'userId' | 'isSaved' | 'onBookmark'> & { isPlain?: boolean }) {
  const colors = useColors();
  const [sparkCount, setSparkCount] = useState(0);
  return (
    <View>
      <IconButton
        kind={isSaved ? 'solid' : isPlain ? 'fill' : 'scrim'}
        icon="bookmark"
        size={40}
        label={`${isSaved ? 'Remove bookmark' : 'Bookmark event'}: ${cardTitle(event)}`}
        selected={isSaved}
        onPress={() => {
          if (!isSaved && userId) setSparkCount(sparkCount + 1);
          onBookmark(event.id);
        }}
      />
      <GlitterBurst
        trigger={sparkCount}
        size={90}
        colors={[colors.primary, '#fde047', '#ffffff', '#a78bfa']}
      />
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
  strip: { height: HOST_STRIP_HEIGHT, alignItems: 'flex-end', marginRight: 4 },
});

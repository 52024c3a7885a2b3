import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { storageThumb, thumb } from '../../core/text/thumb';
import { longDate, shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { getCategoryColor, getEventCategoryLabel } from '../../eventkit/categories';
import { EventLocationText } from '../../eventkit/EventLocationText';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { vibeCountOf } from '../../eventkit/eventText';
import { useLocationText } from '../../eventkit/locationText';
import { TitleCover } from '../../eventkit/TitleCover';
import { openEvent } from '../../shell/screens';
import { RADIUS, SPACING, useColors } from '../../theme';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { PictureLabel } from '../../ui/PictureLabel';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PICTURE_WIDTH = 1200;
const PICTURE_QUALITY = 85;
/** Width of an uncropped poster next to the text. */
const POSTER_WIDTH = 150;
const PHOTO_SHADE = gradient('linear-gradient(180deg, rgba(0,0,0,0) 20%, rgba(0,0,0,0.88))');
const ZOOM_ANIMATION = animationStyle({
  frames: { from: { transform: [{ scale: 1 }] }, to: { transform: [{ scale: 1.04 }] } },
  animationDuration: 2000,
  ...alternatingLoop,
});

interface Props {
  event: Event;
  width: number;
  height: number;
}

/** Featured event. A poster is shown next to the text, a photo behind it. */
export function HeroCard({ event: initialEvent, width, height }: Props) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const color = event.category_color || getCategoryColor(event.category);
  const ink = colors.scrimInk(color);
  const picture = eventImageUrl(event);
  const isPoster = !!picture && !!event.poster_mode;
  const title = event.title || 'Untitled Yolv';
  const locationText = useLocationText(event);
  const day = longDate(event.event_date, { year: true });
  return (
    <PressableScale
      accessibilityLabel={[`Featured event: ${title}`, day, locationText && `at ${locationText}`]
        .filter(Boolean)
        .join(', ')}
      scaleTo={0.98}
      onPress={() => openEvent(event)}
      style={[styles.card, { minHeight: height, backgroundColor: colors.surface }]}
    >
      {!picture ? (
        <TitleCover title="" color={color} width={width} />
      ) : isPoster ? (
        <HeroPoster picture={picture} />
      ) : (
        <HeroPhoto
          source={storageThumb(
            picture,
            PICTURE_WIDTH,
            Math.round((PICTURE_WIDTH * height) / width),
            PICTURE_QUALITY,
          )}
        />
      )}
      <View style={[styles.words, isPoster && styles.besidePoster]}>
        <PictureLabel icon="star" label="Featured today" maxLines={2} />
        <View style={styles.space} />
        <Text variant="over" color={ink} numberOfLines={1}>
          {getEventCategoryLabel(event) || 'Event'}
        </Text>
        <Text variant="cardTitle" color="#ffffff" numberOfLines={2}>
          {title}
        </Text>
        <View style={[styles.fact, styles.wraps]}>
          {!!event.event_date && <Icon name="calendar" size={14} color="#ffffff" />}
          <Text variant="label" color="#ffffff" numberOfLines={1} style={styles.day}>
            {shortDate(event.event_date)}
          </Text>
          <View style={styles.fact}>
            <Icon name="zap" size={14} color={ink} />
            <Text variant="label" color={ink}>
              {groupThousands(vibeCountOf(event))}
            </Text>
          </View>
        </View>
        {!!locationText && (
          <View style={styles.fact}>
            <Icon name="map-pin" size={14} color="#ffffff" />
            <EventLocationText event={event} variant="label" color="#ffffff" />
          </View>
        )}
      </View>
    </PressableScale>
  );
}

function HeroPhoto({ source }: { source: string }) {
  const reducedMotion = useReducedMotion();
  return (
    <>
      <MotionView style={[StyleSheet.absoluteFill, !reducedMotion && ZOOM_ANIMATION]}>
        <SmartImage source={source} style={StyleSheet.absoluteFill} />
      </MotionView>
      <View style={[StyleSheet.absoluteFill, PHOTO_SHADE]} />
    </>
  );
}

/** Shows the uncropped poster on its blurred copy. */
function HeroPoster({ picture }: { picture: string }) {
  const source = thumb.feed(picture);
  return (
    <>
      <SmartImage source={source} blurRadius={20} style={StyleSheet.absoluteFill} />
      <View style={[StyleSheet.absoluteFill, styles.dim]} />
      <SmartImage source={source} contentFit="contain" style={styles.poster} />
    </>
  );
}

const styles = StyleSheet.create({
  dim: { backgroundColor: 'rgba(0,0,0,0.5)' },
  poster: { position: 'absolute', top: 0, bottom: 0, left: 0, width: POSTER_WIDTH },
  card: { borderRadius: RADIUS.card, overflow: 'hidden' },
  words: { flex: 1, padding: SPACING.md, gap: SPACING.xs },
  besidePoster: { marginLeft: POSTER_WIDTH },
  space: { flex: 1 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  // With large text, the count wraps below the date.
  wraps: { flexWrap: 'wrap' },
  day: { flexGrow: 1 },
});

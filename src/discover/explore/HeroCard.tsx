import { StyleSheet, View } from 'react-native';
import { storageThumb, thumb } from '../../core/text/thumb';
import { longDate, shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { getCategoryColor, getEventCategoryLabel } from '../../eventkit/categories';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { vibing } from '../../eventkit/eventText';
import { usePlaceText } from '../../eventkit/otherCity';
import { PlaceText } from '../../eventkit/PlaceText';
import { TitleCover } from '../../eventkit/TitleCover';
import { openEvent } from '../../shell/doors';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { animated } from '../../ui/motion/animated';
import { swinging } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { PictureLabel } from '../../ui/PictureLabel';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PICTURE = 1200;
const PICTURE_QUALITY = 85;
/** A poster stands whole beside the words, where there is room for both. */
const ROOMY = 560;
const POSTER = 3 / 4;
/** Day, place and number below the category, with the air around them. */
const FACTS = 36;
/** About a letter of the title. */
const LETTER = 14;
const SHADE = gradient('linear-gradient(180deg, rgba(0,0,0,0) 35%, rgba(0,0,0,0.88))');
const ZOOM = animated({
  frames: { from: { transform: [{ scale: 1 }] }, to: { transform: [{ scale: 1.04 }] } },
  animationDuration: 2000,
  ...swinging,
});

interface Props {
  event: Event;
  width: number;
  height: number;
}

/** The event of the day. */
export function HeroCard({ event: listed, width, height }: Props) {
  const event = useEvent(listed);
  const roles = useRoles();
  const still = useReducedMotion();
  const color = event.category_color || getCategoryColor(event.category);
  const ink = roles.scrimInk(color);
  const picture = eventImageUrl(event);
  const source =
    picture && storageThumb(picture, PICTURE, Math.round((PICTURE * height) / width), PICTURE_QUALITY);
  const isBeside = !!source && !!event.poster_mode && width >= ROOMY;
  const posterHeight = isBeside ? height - 2 * SPACING.md : height * 0.58;
  const title = event.title || 'Untitled Yolv';
  const besidePoster = { marginRight: posterHeight * POSTER + SPACING.md };
  // A second line would begin as high up as the poster ends.
  const isLong = title.length * LETTER > width - 2 * SPACING.md;
  const place = usePlaceText(event);
  const day = longDate(event.event_date, { year: true });
  const facts = [
    { icon: 'calendar', words: shortDate(event.event_date) },
    { icon: 'map-pin', words: place, gives: true },
    { icon: 'zap', words: String(vibing(event)), color: ink },
  ];
  return (
    <PressableScale
      accessibilityLabel={[`Featured event: ${title}`, day, place && `at ${place}`]
        .filter(Boolean)
        .join(', ')}
      scaleTo={0.98}
      onPress={() => openEvent(event)}
      style={[styles.card, { height, backgroundColor: roles.surface }]}
    >
      {!source ? (
        <TitleCover title={title} color={color} width={width} foot={FACTS} />
      ) : event.poster_mode ? (
        <Poster picture={picture} height={posterHeight} />
      ) : (
        <>
          <MotionView style={[StyleSheet.absoluteFill, !still && ZOOM]}>
            <SmartImage source={source} style={StyleSheet.absoluteFill} />
          </MotionView>
          <View style={[StyleSheet.absoluteFill, SHADE]} />
        </>
      )}
      <View style={styles.badge}>
        <PictureLabel icon="star" label="Featured today" />
      </View>
      <PictureLabel label={getEventCategoryLabel(event) || 'Event'} color={color} />
      {!!source && (
        <Text
          variant="sheetTitle"
          color="#ffffff"
          numberOfLines={2}
          style={[styles.title, !!event.poster_mode && (isBeside || isLong) && besidePoster]}
        >
          {title}
        </Text>
      )}
      <View style={[styles.facts, isBeside && besidePoster]}>
        {facts.map(
          ({ icon, words, gives, color: own = '#ffffff' }) =>
            !!words && (
              <View key={icon} style={[styles.fact, gives && styles.gives]}>
                <Icon name={icon} size={14} color={own} />
                {gives ? (
                  <PlaceText event={event} variant="label" color={own} />
                ) : (
                  <Text variant="label" color={own} numberOfLines={1} style={styles.words}>
                    {words}
                  </Text>
                )}
              </View>
            ),
        )}
      </View>
    </PressableScale>
  );
}

/** Whole, on its own blurred ground. */
function Poster({ picture, height }: { picture: string; height: number }) {
  const size = { height, width: height * POSTER };
  const source = thumb.feed(picture);
  return (
    <>
      <SmartImage source={source} blurRadius={20} style={StyleSheet.absoluteFill} />
      <View style={[StyleSheet.absoluteFill, styles.dim]} />
      <View style={[StyleSheet.absoluteFill, SHADE]} />
      <SmartImage source={source} style={[styles.poster, size]} />
    </>
  );
}

const styles = StyleSheet.create({
  dim: { backgroundColor: 'rgba(0,0,0,0.38)' },
  poster: { position: 'absolute', top: SPACING.md, right: SPACING.md, borderRadius: RADIUS.badge },
  card: {
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    justifyContent: 'flex-end',
    padding: SPACING.md,
    gap: SPACING.sm,
  },
  badge: { position: 'absolute', top: SPACING.md, left: SPACING.md },
  title: { fontSize: 24, lineHeight: 28 },
  facts: { flexDirection: 'row', gap: SPACING.md },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  gives: { flexShrink: 1, minWidth: 0 },
  words: { flexShrink: 1 },
});

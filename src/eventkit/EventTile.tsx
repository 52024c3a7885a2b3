import type { ReactNode } from 'react';
import { PixelRatio, StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import { shortDate } from '../core/time/dates';
import { useCurrency } from '../device/useCurrency';
import { alpha, RADIUS, useRoles } from '../theme';
import { gradient } from '../ui/gradient';
import { Icon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useNearView } from '../ui/useNearView';
import type { CardEvent } from './card/props';
import { CATEGORY_CONFIG } from './categories';
import { eventImageUrl } from './eventMedia';
import { useEvent } from './eventStore';
import { placeAndCity } from './eventText';
import { TitleCover } from './TitleCover';
import { eventPrice } from './tiers';

/** The width in which pictures are fetched: sharp on every phone. */
const PICTURE = 480;
/** Two lines of a title would cover the day on a lower tile. */
const LOW = 116;
/** How soon, where and how much it draws, in lines below each other. */
const WORDS = 60;
/** Dark enough from the first line of a title on, which begins high up on a low tile. */
const shadeFor = (height: number) => {
  const above = (length: number) => `${Math.max(0, Math.round(100 - (100 * length) / height))}%`;
  return gradient(
    `linear-gradient(180deg, rgba(0,0,0,0.18) ${above(140)}, rgba(0,0,0,0.6) ${above(90)}, rgba(0,0,0,0.82))`,
  );
};

interface Props {
  event: CardEvent;
  width: number;
  height: number;
  onSelectEvent: (event: CardEvent) => void;
  /** What a screen reader says of it. */
  labelOf?: (event: CardEvent, isPoster: boolean) => string;
  /** What is written on it, in place of when, where and how much; a poster says most of it itself. */
  words?: (event: CardEvent, isPoster: boolean) => ReactNode;
}

const openEventLabel = ({ title }: CardEvent) => `Open event: ${title || 'event'}`;

/** An event as a picture. Its place is kept from the start, the rest comes when it is near. */
export function EventTile({ event: listed, ...given }: Props) {
  const { width, height } = given;
  const event = useEvent(listed);
  const roles = useRoles();
  const { ref, near } = useNearView();
  const color = CATEGORY_CONFIG[event.category ?? '']?.color ?? roles.primary;
  return (
    <View
      ref={ref}
      collapsable={false}
      style={[styles.tile, { width, height, backgroundColor: alpha(color, 0.08) }]}
    >
      {near && <Face {...given} event={event} color={color} />}
    </View>
  );
}

function Face({
  event,
  width,
  height,
  color,
  onSelectEvent,
  labelOf = openEventLabel,
  words,
}: Props & { color: string }) {
  const picture = eventImageUrl(event);
  const title = event.title || 'Untitled Yolv';
  // A poster says it all itself.
  const isPoster = !!picture && !!event.poster_mode;
  return (
    <PressableScale
      accessibilityLabel={labelOf(event, isPoster)}
      scaleTo={0.98}
      onPress={() => onSelectEvent(event)}
      style={[styles.face, { borderColor: alpha(color, 0.13) }]}
    >
      {picture ? (
        <SmartImage
          source={storageThumb(picture, PICTURE, Math.round((PICTURE * height) / width))}
          style={StyleSheet.absoluteFill}
        />
      ) : (
        <TitleCover title={title} color={color} width={width} foot={words && WORDS} />
      )}
      {words ? (
        <>
          {!isPoster && <View style={[StyleSheet.absoluteFill, shadeFor(height)]} />}
          {words(event, isPoster)}
        </>
      ) : (
        !isPoster && <Words event={event} title={picture ? title : ''} height={height} />
      )}
    </PressableScale>
  );
}

/** What is written on a tile: when, what, where and how much. */
function Words({ event, title, height }: { event: CardEvent; title: string; height: number }) {
  const roles = useRoles();
  const money = useCurrency().format;
  const day = shortDate(event.event_date);
  const price = eventPrice(event, money);
  const place = placeAndCity(event);
  const isLow = height < LOW * PixelRatio.getFontScale();
  return (
    <>
      {!!title && <View style={[StyleSheet.absoluteFill, shadeFor(height)]} />}
      {!!day && (
        <View style={[styles.chip, { backgroundColor: roles.scrim }]}>
          <Text variant="over" color="#ffffff">
            {day}
          </Text>
        </View>
      )}
      {!!title && (
        <Text variant="row" color="#ffffff" numberOfLines={isLow ? 1 : 2} style={styles.title}>
          {title}
        </Text>
      )}
      <View style={styles.line}>
        {!!place && <Icon name="map-pin" size={13} color="#ffffff" />}
        <Text variant="small" color="#ffffff" numberOfLines={1} style={styles.place}>
          {place}
        </Text>
        <Text variant="small" color={price === 'FREE' ? '#34d399' : '#ffffff'} style={styles.price}>
          {price}
        </Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  tile: { borderRadius: RADIUS.glass },
  face: {
    flex: 1,
    justifyContent: 'flex-end',
    padding: 12,
    gap: 4,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
    overflow: 'hidden',
  },
  chip: {
    position: 'absolute',
    top: 10,
    left: 10,
    height: 24,
    borderRadius: RADIUS.badge,
    paddingHorizontal: 8,
    justifyContent: 'center',
  },
  title: { fontWeight: '800' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  place: { flex: 1, minWidth: 0 },
  price: { fontWeight: '800' },
});

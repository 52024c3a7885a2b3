import { StyleSheet, View } from 'react-native';
import type { Event } from '../data/records';
import { useColors } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { cardTitle } from './card/cardText';
import { getCategoryColor } from './categories';
import { eventPictureUrl } from './eventMedia';
import { TitleCover } from './TitleCover';

/** The title cover is laid out at this width and scaled down, as its text wouldn't fit otherwise. */
const TITLE_COVER_WIDTH = 180;

interface EventThumbProps {
  event: Event;
  width: number;
  height?: number;
}

/** An event's small picture beside its title; without one the title cover of its card. */
export function EventThumb({ event, width, height = width }: EventThumbProps) {
  const colors = useColors();
  const source = eventPictureUrl(event);
  const size = { width, height };
  if (source)
    return (
      <SmartImage
        source={source}
        // The title is at a poster's top.
        contentPosition={event.poster_mode ? 'top' : undefined}
        fallbackIcon="music"
        fallbackColor={colors.tint}
        style={[styles.picture, size]}
      />
    );
  const scale = width / TITLE_COVER_WIDTH;
  return (
    <View style={[styles.picture, size]}>
      <View style={[styles.cover, { height: height / scale, transform: [{ scale }] }]}>
        <TitleCover
          title={cardTitle(event)}
          color={event.category_color || getCategoryColor(event.category)}
          width={TITLE_COVER_WIDTH}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  picture: { borderRadius: 12, overflow: 'hidden' },
  cover: { width: TITLE_COVER_WIDTH, transformOrigin: 'top left' },
});

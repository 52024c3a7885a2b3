import { StyleSheet, View } from 'react-native';
import type { Event } from '../data/records';
import { useColors } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { cardTitle } from './card/cardText';
import { getCategoryColor } from './categories';
import { eventPictureUrl } from './eventMedia';
import { TitleCover } from './TitleCover';

/** Title covers are rendered at this width and scaled down, because their text doesn't fit smaller ones. */
const TITLE_COVER_WIDTH = 180;

interface EventThumbProps {
  event: Event;
  width: number;
  height?: number;
}

/** Shows a small picture of an event, or its title cover if there is none. */
export function EventThumb({ event, width, height = width }: EventThumbProps) {
  const colors = useColors();
  const source = eventPictureUrl(event);
  const size = { width, height };
  if (source)
    return (
      <SmartImage
        source={source}
        // Posters usually have their title at the top.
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

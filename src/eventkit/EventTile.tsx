import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import { alpha, RADIUS, SPACING, useRoles } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { useNearView } from '../ui/useNearView';
import type { CardEvent } from './card/props';
import { CATEGORY_CONFIG } from './categories';
import { eventImageUrl } from './eventMedia';
import { useEvent } from './eventStore';
import { TitleCover } from './TitleCover';

/** The width in which pictures are fetched: sharp on every phone. */
const PICTURE = 480;

interface Props {
  event: CardEvent;
  width: number;
  /** Of the picture. */
  height: number;
  onSelectEvent: (event: CardEvent) => void;
  /** What a screen reader says of it. */
  labelOf?: (event: CardEvent, isPoster: boolean) => string;
  /** The text below the picture. */
  below: (event: CardEvent) => ReactNode;
}

const openEventLabel = ({ title }: CardEvent) => `Open event: ${title || 'event'}`;

/** An event as a picture with its text below. The picture loads when it is near the view. */
export function EventTile({
  event: listed,
  width,
  height,
  onSelectEvent,
  labelOf = openEventLabel,
  below,
}: Props) {
  const event = useEvent(listed);
  const roles = useRoles();
  const { ref, near } = useNearView();
  const color = CATEGORY_CONFIG[event.category ?? '']?.color ?? roles.primary;
  const picture = eventImageUrl(event);
  return (
    <PressableScale
      accessibilityLabel={labelOf(event, !!picture && !!event.poster_mode)}
      scaleTo={0.98}
      onPress={() => onSelectEvent(event)}
      style={[styles.tile, { width }]}
    >
      <View
        ref={ref}
        collapsable={false}
        style={[styles.picture, { width, height, backgroundColor: alpha(color, 0.08) }]}
      >
        {near &&
          (picture ? (
            <SmartImage
              source={storageThumb(picture, PICTURE, Math.round((PICTURE * height) / width))}
              style={StyleSheet.absoluteFill}
            />
          ) : (
            <TitleCover title={event.title || 'Untitled Yolv'} color={color} width={width} />
          ))}
      </View>
      {below(event)}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: { gap: SPACING.xs, borderRadius: RADIUS.glass },
  picture: { borderRadius: RADIUS.glass, overflow: 'hidden', marginBottom: SPACING.xs },
});

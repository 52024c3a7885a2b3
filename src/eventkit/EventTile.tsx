import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import { alpha, RADIUS, SPACING, useColors } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { useIsNearViewport } from '../ui/useIsNearViewport';
import type { CardEvent } from './card/props';
import { CATEGORY_CONFIG } from './categories';
import { eventImageUrl } from './eventMedia';
import { useEvent } from './eventStore';
import { TitleCover } from './TitleCover';

/** Width of the requested image, sharp on all phones. */
const PICTURE_WIDTH = 480;

interface EventTileProps {
  event: CardEvent;
  width: number;
  /** Height of the picture. */
  height: number;
  onSelectEvent: (event: CardEvent) => void;
  /** Returns the accessibility label. */
  labelOf?: (event: CardEvent, isPoster: boolean) => string;
  /** Renders the text below the picture. */
  renderCaption: (event: CardEvent) => ReactNode;
}

const openEventLabel = ({ title }: CardEvent) => `Open event: ${title || 'event'}`;

/** Shows an event as a picture with text below. The picture loads when it is near the viewport. */
export function EventTile({
  event: listed,
  width,
  height,
  onSelectEvent,
  labelOf = openEventLabel,
  renderCaption,
}: EventTileProps) {
  const event = useEvent(listed);
  const colors = useColors();
  const { ref, isNear } = useIsNearViewport();
  const color = CATEGORY_CONFIG[event.category ?? '']?.color ?? colors.primary;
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
        {isNear &&
          (picture ? (
            <SmartImage
              source={storageThumb(picture, PICTURE_WIDTH, Math.round((PICTURE_WIDTH * height) / width))}
              style={StyleSheet.absoluteFill}
            />
          ) : (
            <TitleCover title={event.title || 'Untitled Yolv'} color={color} width={width} />
          ))}
      </View>
      {renderCaption(event)}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: { gap: SPACING.xs, borderRadius: RADIUS.glass },
  picture: { borderRadius: RADIUS.glass, overflow: 'hidden', marginBottom: SPACING.xs },
});

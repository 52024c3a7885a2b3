import type { ComponentProps } from 'react';
import { Text } from '../ui/Text';
import { type LocatedEvent, useLocationText } from './locationText';

interface EventLocationTextProps extends Pick<ComponentProps<typeof Text>, 'variant' | 'color'> {
  event: LocatedEvent;
}

/** Shows the venue, and the city if it isn't the viewer's own. Long names wrap to a second line. */
export function EventLocationText({ event, ...textProps }: EventLocationTextProps) {
  return (
    <Text {...textProps} numberOfLines={2} style={{ flexShrink: 1, minWidth: 0 }}>
      {useLocationText(event)}
    </Text>
  );
}

import type { ComponentProps } from 'react';
import { Text } from '../ui/Text';
import { type LocatedEvent, useLocationText } from './locationText';

interface EventLocationTextProps extends Pick<ComponentProps<typeof Text>, 'variant' | 'color'> {
  event: LocatedEvent;
}

/** Where it is. A long name takes a second line, so that it is read whole and another city than the viewer's own too. */
export function EventLocationText({ event, ...textProps }: EventLocationTextProps) {
  return (
    <Text {...textProps} numberOfLines={2} style={{ flexShrink: 1, minWidth: 0 }}>
      {useLocationText(event)}
    </Text>
  );
}

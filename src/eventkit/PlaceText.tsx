import type { ComponentProps } from 'react';
import { Text } from '../ui/Text';
import { type Placed, usePlaceText } from './otherCity';

interface Props extends Pick<ComponentProps<typeof Text>, 'variant' | 'color'> {
  event: Placed;
}

/** Where it is. A long name takes a second line, so that it is read whole and another city than the viewer's own too. */
export function PlaceText({ event, ...look }: Props) {
  return (
    <Text {...look} numberOfLines={2} style={{ flexShrink: 1, minWidth: 0 }}>
      {usePlaceText(event)}
    </Text>
  );
}

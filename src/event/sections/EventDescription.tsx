import { useState } from 'react';
import { GUTTER } from '../../theme';
import { useColumnWidth } from '../../ui/Column';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { truncateAtWord } from '../truncateAtWord';

const COLLAPSED_LINES = 4;
/** How wide a letter is on average. */
const CHARACTER_WIDTH = 7.5;

/** What the event says about itself: its beginning, until the user wants all of it. */
export function EventDescription({ text }: { text: string }) {
  const column = useColumnWidth() - 2 * GUTTER;
  const [isWhole, setWhole] = useState(false);
  const start = truncateAtWord(text, Math.floor((COLLAPSED_LINES * column) / CHARACTER_WIDTH) - 12);
  if (isWhole || start === null) return <Text selectable>{text}</Text>;
  return (
    <PressableScale accessibilityLabel={`${start}… more`} scaleTo={1} onPress={() => setWhole(true)}>
      <Text>
        {`${start}… `}
        <Text color="primaryInk">more</Text>
      </Text>
    </PressableScale>
  );
}

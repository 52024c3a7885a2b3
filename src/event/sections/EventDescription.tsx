import { useState } from 'react';
import { GUTTER } from '../../theme';
import { useColumnWidth } from '../../ui/Column';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { truncateAtWord } from '../truncateAtWord';

const COLLAPSED_LINES = 4;
/** Average width of a character, to estimate the number of lines. */
const CHARACTER_WIDTH = 7.5;

/** Shows the first lines of the description, and all of it on request. */
export function EventDescription({ text }: { text: string }) {
  const column = useColumnWidth() - 2 * GUTTER;
  const [isExpanded, setExpanded] = useState(false);
  const start = truncateAtWord(text, Math.floor((COLLAPSED_LINES * column) / CHARACTER_WIDTH) - 12);
  if (isExpanded || start === null) return <Text selectable>{text}</Text>;
  return (
    <PressableScale accessibilityLabel={`${start}… more`} scaleTo={1} onPress={() => setExpanded(true)}>
      <Text>
        {`${start}… `}
        <Text color="primaryInk">more</Text>
      </Text>
    </PressableScale>
  );
}

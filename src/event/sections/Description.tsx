import { useState } from 'react';
import { GUTTER } from '../../theme';
import { useColumn } from '../../ui/Column';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { firstWords } from '../firstWords';

const LINES = 4;
/** How wide a letter is on average. */
const LETTER = 7.5;

/** What the event says about itself: its beginning, until the user wants all of it. */
export function Description({ text }: { text: string }) {
  const column = useColumn() - 2 * GUTTER;
  const [isWhole, setWhole] = useState(false);
  const start = firstWords(text, Math.floor((LINES * column) / LETTER) - 12);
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

/*
 * Turns message text into inline pieces: textParts separates links from the rest, links become
 * underlined and tappable, and the rest is handed on both plain and transformed. The long-press
 * handler comes from HoldContext and is put on the links themselves, because they have press
 * handling of their own.
 */
import { use } from 'react';
import { transform } from '../../../core/text/writingStyles';
import { StyledLetters } from '../../../ui/StyledLetters';
import { Text } from '../../../ui/Text';
import { openTextLink } from './openTextLink';
import { HoldContext } from './ThreadScene';
import { textParts } from './textParts';

interface Props {
  text: string;
  /** The letters its author writes in. Screen readers hear the plain ones. */
  writingStyle: string | undefined;
  color: string;
  linkColor: string;
}

/** What somebody wrote, with its web addresses as links. */
export function MessageWords({ text, writingStyle, color, linkColor }: Props) {
  const hold = use(HoldContext);
  // Runs the transform over the whole text just to compare. If nothing changes, no separate label
  // is set.
  const isStyled = transform(text, writingStyle) !== text;
  return (
    <Text color={color} accessibilityLabel={isStyled ? text : undefined}>
      {textParts(text).map((part, at) =>
        part.link ? (
          <Text
            key={at}
            onLongPress={hold.onLongPress ?? undefined}
            accessibilityRole="link"
            color={linkColor}
            style={{ textDecorationLine: 'underline' }}
            onPress={() => void openTextLink(part.link!)}
          >
            {part.text}
          </Text>
        ) : (
          <StyledLetters key={at} plain={part.text} drawn={transform(part.text, writingStyle)} />
        ),
      )}
    </Text>
  );
}

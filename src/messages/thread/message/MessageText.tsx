/*
 * Draws a message body as one outer text with nested parts. splitLinks cuts the plain text first,
 * and only the parts without a link go through the writer's style, so a link shows its plain
 * characters. A tap on a link goes to openTextLink.
 */
import { use } from 'react';
import { transform } from '../../../core/text/writingStyles';
import { StyledCharacters } from '../../../ui/StyledCharacters';
import { Text } from '../../../ui/Text';
import { openTextLink } from './openTextLink';
import { splitLinks } from './splitLinks';
import { LongPressContext } from './ThreadContext';

interface Props {
  text: string;
  /** Unicode style of the writer's text; screen readers get plain text. */
  writingStyle: string | undefined;
  color: string;
  linkColor: string;
}

export function MessageText({ text, writingStyle, color, linkColor }: Props) {
  const longPressProps = use(LongPressContext);
  // True only when the style changes at least one character. The outer label then carries the
  // whole plain text; otherwise it stays undefined and the visible text speaks for itself.
  const isStyled = transform(text, writingStyle) !== text;
  return (
    <Text color={color} accessibilityLabel={isStyled ? text : undefined}>
      {splitLinks(text).map((part, index) =>
        part.link ? (
          <Text
            key={index}
            onLongPress={longPressProps.onLongPress ?? undefined}
            accessibilityRole="link"
            color={linkColor}
            style={{ textDecorationLine: 'underline' }}
            onPress={() => void openTextLink(part.link!)}
          >
            {part.text}
          </Text>
        ) : (
          <StyledCharacters
            key={index}
            plainText={part.text}
            styledText={transform(part.text, writingStyle)}
          />
        ),
      )}
    </Text>
  );
}

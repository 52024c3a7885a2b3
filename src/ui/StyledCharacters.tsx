interface StyledCharactersProps {
  plainText: string;
  styledText: string;
}

/** Text in styled Unicode characters. On phones, the parent's accessibility label contains the plain text. */
export const StyledCharacters = ({ styledText: styled }: StyledCharactersProps) => styled;

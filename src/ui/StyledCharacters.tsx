interface StyledCharactersProps {
  plain: string;
  drawn: string;
}

/** Text in styled Unicode characters. On phones, the parent's accessibility label contains the plain text. */
export const StyledCharacters = ({ drawn: styled }: StyledCharactersProps) => styled;

interface StyledCharactersProps {
  plain: string;
  drawn: string;
}

/** Styled letters; on a phone the whole text says its plain ones. */
export const StyledCharacters = ({ drawn: styled }: StyledCharactersProps) => styled;

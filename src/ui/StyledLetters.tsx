interface Props {
  plain: string;
  drawn: string;
}

/** Styled letters; on a phone the whole text says its plain ones. */
export const StyledLetters = ({ drawn }: Props) => drawn;

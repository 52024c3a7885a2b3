import { StyleSheet, Text, type TextStyle } from 'react-native';

interface StyledCharactersProps {
  plainText: string;
  styledText: string;
}

/** Text in styled Unicode characters, with a hidden plain version for screen readers. */
export const StyledCharacters = ({ plainText, styledText: styled }: StyledCharactersProps) =>
  plainText === styled ? (
    styled
  ) : (
    <>
      <Text aria-hidden>{styled}</Text>
      <Text style={styles.spoken}>{plainText}</Text>
    </>
  );

const styles = StyleSheet.create({
  spoken: {
    position: 'absolute',
    width: 1,
    height: 1,
    overflow: 'hidden',
    clipPath: 'inset(50%)',
    userSelect: 'none',
  } as TextStyle,
});

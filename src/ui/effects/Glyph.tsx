import { Text } from 'react-native';

/** A single animated character with a glow, hidden from screen readers. */
export function Glyph({
  text,
  color,
  size,
  glow,
}: {
  text: string;
  color: string;
  size: number;
  glow: number;
}) {
  return (
    <Text
      aria-hidden
      allowFontScaling={false}
      selectable={false}
      style={{
        color,
        fontSize: size,
        fontWeight: '900',
        textShadowColor: color,
        textShadowOffset: { width: 0, height: 0 },
        textShadowRadius: glow,
      }}
    >
      {text}
    </Text>
  );
}

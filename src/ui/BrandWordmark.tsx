/*
 * Renders the name above the slogan as two lines of text in colours that the caller can replace.
 */
import { View } from 'react-native';
import { Text } from './Text';

/** The app's name, shown next to the logo. */
export function BrandWordmark({
  primary = 'primaryInk',
  muted = 'muted',
}: {
  primary?: string;
  muted?: string;
}) {
  // `accessible` joins both lines into one element, so screen readers read the label once instead
  // of two separate texts.
  return (
    <View style={{ gap: 1 }} accessible accessibilityLabel="Dav Orozo. I got you">
      <Text color={primary} style={{ fontSize: 19, lineHeight: 22, fontWeight: '900', letterSpacing: 2.5 }}>
        DAV OROZO
      </Text>
      <Text
        color={muted}
        style={{
          fontSize: 9,
          lineHeight: 11,
          fontWeight: '700',
          letterSpacing: 2,
          textTransform: 'uppercase',
        }}
      >
        I got you
      </Text>
    </View>
  );
}

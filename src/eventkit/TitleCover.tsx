// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, over } from '../theme';
import { gradient } from '../ui/gradient';
import { Text } from '../ui/Text';
import { coverSize, lineHeightOf } from './coverSize';

const GROUND = '#0b0e0f';
const EDGE = 16;
/** The room for labels above the title that `coverSize` leaves. */
const HEAD = 60;

interface Props {
  title: string;
  color: string;
  width: number;
  /** What lies on the lower edge besides a label. */
  foot?: number;
  /** The height of the buttons on the upper edge. */
  head?: number;
}

/** What stands in a picture's place: the event's name, set large on its category's colour. */
export function TitleCover({ title, color, width, foot = 0, head = 0 }: Props) {
  const [height, setHeight] = useState(width);
  const size = coverSize(title, width, height - foot - Math.max(0, head - HEAD));
  const [light, dark] = [0.62, 0.2].map((strength) => over(alpha(color, strength), GROUND));
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={[
        styles.cover,
        { paddingTop: Math.max(EDGE, head), paddingBottom: EDGE + foot },
        { backgroundColor: dark },
        gradient(`linear-gradient(155deg, ${light}, ${dark})`),
      ]}
    >
      <Text
        color="#ffffff"
        numberOfLines={4}
        maxFontSizeMultiplier={1}
        style={[styles.title, { fontSize: size, lineHeight: lineHeightOf(size) }]}
      >
        {title}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  cover: {
    position: 'absolute',
    inset: 0,
    alignItems: 'flex-start',
    justifyContent: 'center',
    padding: EDGE,
  },
  title: { fontWeight: '900', letterSpacing: -0.5, textTransform: 'uppercase' },
});

// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, blendOver } from '../theme';
import { gradient } from '../ui/gradient';
import { Text } from '../ui/Text';
import { coverFontSize, lineHeightOf } from './coverFontSize';

const BACKGROUND_COLOR = '#0b0e0f';
const COVER_PADDING = 16;
/** Space for labels above the title, already included in `coverFontSize`. */
const TOP_LABEL_HEIGHT = 60;

interface TitleCoverProps {
  title: string;
  color: string;
  width: number;
  /** Height of additional content at the bottom. */
  bottomSpace?: number;
  /** Height of the buttons at the top. */
  topSpace?: number;
}

/** Shows the event's title in large letters on the category color, in place of a missing picture. */
export function TitleCover({ title, color, width, bottomSpace = 0, topSpace = 0 }: TitleCoverProps) {
  const [height, setHeight] = useState(width);
  const size = coverFontSize(title, width, height - bottomSpace - Math.max(0, topSpace - TOP_LABEL_HEIGHT));
  const [light, dark] = [0.62, 0.2].map((strength) => blendOver(alpha(color, strength), BACKGROUND_COLOR));
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={[
        styles.cover,
        { paddingTop: Math.max(COVER_PADDING, topSpace), paddingBottom: COVER_PADDING + bottomSpace },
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
    padding: COVER_PADDING,
  },
  title: { fontWeight: '900', letterSpacing: -0.5, textTransform: 'uppercase' },
});

// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { StyleSheet, View } from 'react-native';
import { openSignIn } from '../shell/screens';
import { alpha, blendOver, RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Text } from '../ui/Text';

/** Introduces the app to signed-out users and offers to sign in. */
export function VisitorBanner() {
  // The fill colour is computed from the current theme, with the primary colour at 0.06 alpha
  // blended over the background. It therefore sits in the inline style, while the sheet below
  // holds only fixed sizes.
  const colors = useColors();
  // JSX drops whitespace around line breaks, so the explicit {' '} parts keep the highlighted
  // words apart from their neighbours. The arrow around `openSignIn` stops the press event from
  // reaching it as an argument.
  return (
    <View
      style={[
        styles.box,
        {
          borderColor: colors.edgeTop,
          backgroundColor: blendOver(alpha(colors.primary, 0.06), colors.background),
        },
      ]}
    >
      <View style={styles.text}>
        <Text variant="heading">What’s on tonight, near you.</Text>
        <Text variant="cardBody" color="muted" style={styles.line}>
          Real nights, verified. Find what’s happening, RSVP, and{' '}
          <Text variant="cardBody" color="primaryInk" style={styles.strong}>
            Touch Down
          </Text>{' '}
          at the door to prove you were there.
        </Text>
      </View>
      <Button
        icon="arrow-right"
        iconAt="end"
        label="Sign in / Join — it’s free"
        onPress={() => openSignIn()}
        style={styles.button}
      />
    </View>
  );
}

/**
 * The button has a minimum height, not a fixed one, so it can grow with its label.
 */
const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: RADIUS.glass, padding: 13, gap: ROW_GAP },
  text: { gap: 2 },
  line: { lineHeight: 18 },
  strong: { fontWeight: '800' },
  button: { minHeight: 44, paddingVertical: SPACING.xs },
});

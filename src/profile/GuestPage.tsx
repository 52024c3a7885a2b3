/*
 * Lays out a scrolling page that invites a visitor to create an account: header, lead text, a
 * panel of benefits, one button and the legal rows. It holds no state and reads nothing about the
 * user, so the caller decides when it is shown. The button calls `openSignUp` and leaves
 * everything after that to the shell. The animated background is handed to the screen container
 * and not placed in the scroll view, so it isn't part of the scrolled content.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { LegalRows } from '../shell/LegalRows';
import { openSignUp } from '../shell/screens';
import { GUTTER, PAGE_BOTTOM_SPACE, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Column } from '../ui/Column';
import { Icon } from '../ui/Icon';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { ScreenContainer } from '../ui/ScreenContainer';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';

/**
 * Shown in this order. The text doubles as the React key, so two entries must not share the same
 * text; the icon is a name that `Icon` looks up.
 */
const BENEFITS = [
  { icon: 'check-circle', text: 'Your place at events, with a ticket for the door' },
  { icon: 'users', text: 'The people you go out with' },
  { icon: 'shield', text: 'You decide who sees you, and when' },
];

/** Profile tab of signed-out users: lists the benefits of an account. */
export function SignedOutProfile() {
  // Theme colors are known only during rendering, so the panel and the discs add them inline to
  // the static styles below.
  const colors = useColors();
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.9} />}>
      <ScrollView contentContainerStyle={styles.page}>
        <Column style={styles.column}>
          <ScreenHeader title="Rera Vode" caption="My royalty" />
          <Text variant="cardTitle" accessibilityRole="header" style={styles.lead}>
            Join Dav Orozo
          </Text>
          <Text color="muted" style={styles.line}>
            Sign in to unlock your profile, find nearby people, and track your vibe.
          </Text>
          <View
            style={[
              styles.panel,
              { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
            ]}
          >
            <Text variant="over" accessibilityRole="header">
              What is yours with an account
            </Text>
            {BENEFITS.map(({ icon, text }) => (
              <View key={text} style={styles.row}>
                <View style={[styles.disc, { backgroundColor: colors.tint }]}>
                  <Icon name={icon} size={18} color="primaryInk" />
                </View>
                <Text variant="row" style={styles.text}>
                  {text}
                </Text>
              </View>
            ))}
          </View>
          <Button label="Sign in / Join now" onPress={() => void openSignUp()} style={styles.action} />
          <View style={styles.legal}>
            <LegalRows />
          </View>
        </Column>
      </ScrollView>
    </ScreenContainer>
  );
}

/**
 * The side margins are set on the single blocks and not on the column, so a new block needs its
 * own `GUTTER`. The disc is a circle because its radius, 20, is half of its size, 40. `flex: 1` on
 * the text makes a long benefit wrap beside the disc.
 */
const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_BOTTOM_SPACE },
  column: { paddingTop: SPACING.sm },
  lead: { marginHorizontal: GUTTER, marginTop: SPACING.md },
  line: { marginHorizontal: GUTTER, marginTop: SPACING.sm, marginBottom: SPACING.lg, maxWidth: 460 },
  panel: {
    marginHorizontal: GUTTER,
    padding: GUTTER,
    gap: GUTTER,
    borderRadius: 22,
    borderWidth: 1,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  disc: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, fontWeight: '600' },
  action: { marginHorizontal: GUTTER, marginTop: SPACING.lg },
  legal: { marginHorizontal: GUTTER, marginTop: SPACING.lg },
});

/*
 * Renders the title of the profile page with a settings button, and below it a rail of links to
 * related screens. The links are built as a table on each render, so that ticket count,
 * invitations and tutorial progress flow straight into labels and badges. The table is then
 * filtered by feature, and each remaining entry becomes a pill that opens its screen with empty
 * props.
 */
import { StyleSheet, View } from 'react-native';
import { feature } from '../../core/settings/features';
import { openScreen, type ScreenName } from '../../shell/screens';
import { FOCUS_RING_SPACE, GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Badge } from '../../ui/Badge';
import { IconButton } from '../../ui/IconButton';
import { Pill } from '../../ui/Pill';
import { Rail } from '../../ui/Rail';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { TUTORIALS_COLOR, useTutorialProgress } from '../useTutorialProgress';

interface HeaderLink {
  /**
   * The intersection ties these names to ScreenName: if one is removed there, its entry in the
   * table below no longer compiles. The name is also the React key, so each screen may appear only
   * once.
   */
  screen: ScreenName & ('myTickets' | 'businessHub' | 'clubs' | 'leaderboard' | 'tutorials');
  label: string;
  icon: string;
  material?: boolean;
  /**
   * Falls back to the primary theme color.
   */
  color?: string;
  /** Badge: a number, or `true` for a dot. */
  badge?: number | true;
  /**
   * Puts into words what the pill shows as a number or a badge.
   */
  spoken?: string;
}

interface OwnProfileTopBarProps {
  /**
   * Zero shows no badge and adds nothing to the spoken label.
   */
  invitations: number;
  /** Undefined while loading. */
  tickets: number | undefined;
}

/** Title of the profile page with links to related screens. */
export function OwnProfileTopBar({ invitations, tickets }: OwnProfileTopBarProps) {
  const colors = useColors();
  const tutorials = useTutorialProgress();
  // Undefined and 0 tickets both give the plain "Tickets", so the label doesn't claim a count
  // while loading; 3 gives "Tickets 3". The tutorials badge turns false into undefined, because
  // its type allows only a number or true.
  const links: HeaderLink[] = [
    {
      screen: 'myTickets',
      label: tickets ? `Tickets ${tickets}` : 'Tickets',
      icon: 'ticket-outline',
      material: true,
      spoken: tickets ? `My Tickets, ${tickets}` : 'My Tickets',
    },
    { screen: 'businessHub', label: 'Business', icon: 'briefcase' },
    {
      screen: 'clubs',
      label: 'Clubs',
      icon: 'shield',
      badge: invitations,
      spoken: invitations ? `Clubs, ${invitations} waiting for an answer` : undefined,
    },
    { screen: 'leaderboard', label: 'Leaderboard', icon: 'award' },
    {
      screen: 'tutorials',
      label: 'Tutorials',
      icon: 'book-open',
      color: TUTORIALS_COLOR,
      badge: tutorials.isNew || undefined,
    },
  ];
  // Only the business link depends on a feature switch; the others pass, and the order stays.
  const open = links.filter(({ screen }) => screen !== 'businessHub' || feature('business'));
  // The `!!` matters for a badge of 0: React would render a bare 0 as text, which React Native
  // doesn't allow outside a Text. A badge of true passes no count and takes the dot's position.
  return (
    <View style={styles.header}>
      <ScreenHeader
        title="Rera Vode"
        caption="My royalty"
        gutter={0}
        actions={
          <IconButton icon="settings" label="Settings" size={40} onPress={() => openScreen('settings', {})} />
        }
      />
      <Rail label="What is yours elsewhere" bleed={GUTTER} gap={SPACING.sm}>
        {open.map(({ screen, label, icon, material, color = colors.primary, badge, spoken }) => (
          <View key={screen} style={styles.pill}>
            <Pill
              icon={icon}
              material={material}
              color={color}
              label={label}
              accessibilityLabel={spoken}
              onPress={() => openScreen(screen, {})}
            />
            {!!badge && (
              <Badge
                corner
                count={badge === true ? undefined : badge}
                style={badge === true ? styles.dot : styles.badge}
              />
            )}
          </View>
        ))}
      </Rail>
    </View>
  );
}

/**
 * The dot's top equals the padding above the pill, so it lines up with the pill's upper edge. The
 * count sits higher, partly in that padding.
 */
const styles = StyleSheet.create({
  header: { gap: SPACING.xs, paddingHorizontal: GUTTER, paddingBottom: ROW_GAP },
  // Room for the badge, which the scroll view would cut off.
  pill: { paddingTop: FOCUS_RING_SPACE },
  badge: { top: -2 },
  dot: { top: FOCUS_RING_SPACE, right: 2 },
});

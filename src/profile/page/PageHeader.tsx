/*
 * Puts the page title and the settings button above a strip of pills that lead to other parts of
 * the app. Everything variable sits in one list of entries, rebuilt on each render from the two
 * props, the tutorial state and the theme. The markup below treats all entries alike, so a new
 * pill needs only another entry and its name in the door type. The component holds no state of its
 * own.
 */
import { StyleSheet, View } from 'react-native';
import { feature } from '../../core/settings/features';
import { type DoorName, openDoor } from '../../shell/doors';
import { GUTTER, RING, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Badge } from '../../ui/Badge';
import { IconButton } from '../../ui/IconButton';
import { Pill } from '../../ui/Pill';
import { Rail } from '../../ui/Rail';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { TUTORIALS_COLOR, useTutorialsDone } from '../useTutorialsDone';

interface Way {
  /**
   * Only names that DoorName also contains remain in this type, so a door that disappears there is
   * reported by the compiler here. It serves as React key and as target, and must be unique in the
   * list.
   */
  door: DoorName & ('myTickets' | 'businessHub' | 'clubs' | 'leaderboard' | 'tutorials');
  label: string;
  icon: string;
  material?: boolean;
  /**
   * When left out, the pill takes the primary color of the theme.
   */
  color?: string;
  /** Waits for the person: a number, or a dot. */
  news?: number | true;
  /**
   * For screen readers: it names what a bare number or dot on the pill stands for.
   */
  spoken?: string;
}

interface PageHeaderProps {
  /**
   * With 0 the clubs pill has neither a badge nor a special spoken label; with 2 it is read as
   * "Clubs, 2 waiting for an answer".
   */
  invitations: number;
  /** Undefined until it is known. */
  tickets: number | undefined;
}

/** The page's name, and the ways to what belongs to the person but not on the page. */
export function PageHeader({ invitations, tickets }: PageHeaderProps) {
  const roles = useRoles();
  const tutorials = useTutorialsDone();
  // A ticket count of 0 is treated like an unknown one, and the pill then says just "Tickets". For
  // the tutorials, `|| undefined` is needed because news accepts true but not false.
  const ways: Way[] = [
    {
      door: 'myTickets',
      label: tickets ? `Tickets ${tickets}` : 'Tickets',
      icon: 'ticket-outline',
      material: true,
      spoken: tickets ? `My Tickets, ${tickets}` : 'My Tickets',
    },
    { door: 'businessHub', label: 'Business', icon: 'briefcase' },
    {
      door: 'clubs',
      label: 'Clubs',
      icon: 'shield',
      news: invitations,
      spoken: invitations ? `Clubs, ${invitations} waiting for an answer` : undefined,
    },
    { door: 'leaderboard', label: 'Leaderboard', icon: 'award' },
    {
      door: 'tutorials',
      label: 'Tutorials',
      icon: 'book-open',
      color: TUTORIALS_COLOR,
      news: tutorials.isNew || undefined,
    },
  ];
  // The business entry is dropped unless its feature is on. The filter lets every other entry
  // through.
  const open = ways.filter(({ door }) => door !== 'businessHub' || feature('business'));
  // The title gets no gutter of its own, as the surrounding view already pads the sides. News is
  // made a boolean before `&&`, since a 0 would otherwise be rendered as loose text, an error in
  // React Native. News of true becomes a badge without a count.
  return (
    <View style={styles.header}>
      <ScreenHeader
        title="Rera Vode"
        caption="My royalty"
        gutter={0}
        actions={
          <IconButton icon="settings" label="Settings" size={40} onPress={() => openDoor('settings', {})} />
        }
      />
      <Rail label="What is yours elsewhere" bleed={GUTTER} gap={SPACING.sm}>
        {open.map(({ door, label, icon, material, color = roles.primary, news, spoken }) => (
          <View key={door} style={styles.pill}>
            <Pill
              icon={icon}
              material={material}
              color={color}
              label={label}
              accessibilityLabel={spoken}
              onPress={() => openDoor(door, {})}
            />
            {!!news && (
              <Badge
                corner
                count={news === true ? undefined : news}
                style={news === true ? styles.dot : styles.badge}
              />
            )}
          </View>
        ))}
      </Rail>
    </View>
  );
}

/**
 * The pill's top padding and the dot's offset are both RING, which puts the dot level with the
 * pill's upper edge. Change them together.
 */
const styles = StyleSheet.create({
  header: { gap: SPACING.xs, paddingHorizontal: GUTTER, paddingBottom: ROW_GAP },
  // Room for the badge: a strip cuts off what lies outside.
  pill: { paddingTop: RING },
  badge: { top: -2 },
  dot: { top: RING, right: 2 },
});

import { StyleSheet, View } from 'react-native';
import { feature } from '../../core/settings/features';
import { type DoorName, hasDoor, openDoor } from '../../shell/doors';
import { GUTTER, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Badge } from '../../ui/Badge';
import { Pill } from '../../ui/Pill';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { TUTORIALS_COLOR, useTutorialsDone } from '../useTutorialsDone';

interface Way {
  door: DoorName & ('businessHub' | 'clubs' | 'leaderboard' | 'tutorials');
  label: string;
  icon: string;
  color?: string;
  /** Waits for the person: a number, or a dot. */
  news?: number | true;
  spoken?: string;
}

/** The page's name, and the ways to what belongs to the person but not on the page. */
export function PageHeader({ invitations }: { invitations: number }) {
  const roles = useRoles();
  const tutorials = useTutorialsDone();
  const ways: Way[] = [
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
  const open = ways.filter(({ door }) => hasDoor(door) && (door !== 'businessHub' || feature('business')));
  return (
    <View style={styles.header}>
      <View style={styles.name}>
        <ScreenHeader title="Rera Vode" caption="My royalty" gutter={0} />
      </View>
      {open.length > 0 && (
        <View style={styles.ways}>
          {open.map(({ door, label, icon, color = roles.primary, news, spoken }) => (
            <View key={door}>
              <Pill
                small
                icon={icon}
                color={color}
                label={label}
                accessibilityLabel={spoken}
                onPress={() => openDoor(door, {})}
              />
              {!!news && <Badge corner count={news === true ? undefined : news} />}
            </View>
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: GUTTER,
    rowGap: SPACING.xs,
    paddingHorizontal: GUTTER,
    paddingBottom: ROW_GAP,
  },
  name: { flexGrow: 1, minHeight: 52 },
  ways: { maxWidth: '100%', flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
});

import { StyleSheet, View } from 'react-native';
import type { Stamp } from '../../data/events/stamps';
import { openSignIn } from '../../shell/doors';
import { SPACING, useRoles } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { Icon } from '../../ui/Icon';
import { ListStates, type LoadState } from '../../ui/ListStates';
import { Text } from '../../ui/Text';

interface Props {
  stamps: { state: LoadState; value: Stamp[] | undefined; reload: () => void };
  isGuest: boolean;
}

/** A stamp for each event they came to. */
export function PassportTab({ stamps: { state, value = [], reload }, isGuest }: Props) {
  if (isGuest)
    return (
      <EmptyState
        icon="award"
        title="Members only"
        message="Where people have been is shown to those who are signed in."
        action={{ label: 'Sign in', onPress: () => openSignIn() }}
        style={styles.empty}
      />
    );
  return (
    <ListStates
      state={state}
      label="Passport"
      onRetry={reload}
      empty={
        <EmptyState
          icon="award"
          title="Passport is empty!"
          message="This Raroz has not collected any stamps yet."
          style={styles.empty}
        />
      }
    >
      {value.length > 0 && (
        <View role="list" style={styles.grid}>
          {value.map((stamp) => (
            <StampBadge key={stamp.id} stamp={stamp} />
          ))}
        </View>
      )}
    </ListStates>
  );
}

function StampBadge({ stamp: { title, venue_name, stamp_color, stamp_icon } }: { stamp: Stamp }) {
  const roles = useRoles();
  const color = roles.ink(stamp_color || roles.primary);
  return (
    <View role="listitem" style={styles.stamp}>
      <View style={[styles.disc, { borderColor: color }]}>
        <Icon name={stamp_icon || 'award'} size={24} color={color} />
      </View>
      <Text variant="over" color="text" center numberOfLines={1} style={styles.name}>
        {(title ?? '').toUpperCase()}
      </Text>
      {!!venue_name && (
        <Text variant="small" center numberOfLines={1} style={styles.name}>
          {venue_name}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  empty: { paddingVertical: SPACING.lg },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: SPACING.lg, paddingTop: SPACING.sm },
  stamp: { width: '33.33%', alignItems: 'center', gap: SPACING.xs, paddingHorizontal: SPACING.xs },
  disc: {
    width: 64,
    height: 64,
    borderRadius: 32,
    borderWidth: 2,
    borderStyle: 'dashed',
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 2,
  },
  name: { maxWidth: '100%' },
});

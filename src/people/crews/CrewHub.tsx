import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Crew } from '../../data/people/crewManager';
import { alpha, GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { LateSheet } from '../../ui/overlay/LateSheet';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { CrewTile } from './CrewTile';
import { InviteCard } from './InviteCard';
import { useCrewLook } from './look';
import { useCrews } from './useCrews';

const createSheet = () => import('./CreateCrewModal');
const crewSheet = () => import('./CrewDetailModal');

/** The person's invitations and crews, and the way to a new one. */
export default function CrewHub({ userId }: { userId: string }) {
  const roles = useRoles();
  const { state, value, reload } = useCrews(userId);
  const [isCreating, setCreating] = useState(false);
  const [open, setOpen] = useState<Crew | null>(null);
  const create = () => setCreating(true);
  return (
    <View style={styles.hub}>
      {value?.invites.map((invite) => (
        <InviteCard key={invite.id} invite={invite} onAnswered={reload} />
      ))}
      <View style={styles.head}>
        <Text variant="over" role="heading">
          Your crews
        </Text>
        <PressableScale accessibilityLabel="New crew" hitSlop={6} onPress={create} style={styles.new}>
          <Icon name="plus-circle" size={16} color="primaryInk" />
          <Text variant="label" color="primaryInk">
            New
          </Text>
        </PressableScale>
      </View>
      {state === 'error' && <InlineError title="Your crews could not be loaded" onRetry={reload} />}
      <Rail label="Your crews" bleed={GUTTER}>
        <PressableScale
          accessibilityLabel="New Crew"
          onPress={create}
          style={[styles.tile, styles.dashed, { borderColor: roles.tintLine }]}
        >
          <Icon name="plus" size={22} color="primaryInk" />
          <Text variant="label" color="primaryInk" center>
            New Crew
          </Text>
        </PressableScale>
        {state === 'loading' && !value && <Skeleton width={TILE} height={TILE} radius={RADIUS.glass} />}
        {value?.crews.map((crew) => (
          <CrewCard key={crew.id} crew={crew} onPress={() => setOpen(crew)} />
        ))}
      </Rail>
      {isCreating && (
        <LateSheet
          load={createSheet}
          given={{
            onCreated: (crew) => {
              reload();
              setOpen(crew);
            },
            onClose: () => setCreating(false),
          }}
        />
      )}
      {open && (
        <LateSheet
          key={open.id}
          load={crewSheet}
          given={{ crew: open, userId, onChanged: reload, onClose: () => setOpen(null) }}
        />
      )}
    </View>
  );
}

function CrewCard({ crew, onPress }: { crew: Crew; onPress: () => void }) {
  const roles = useRoles();
  const look = useCrewLook(crew);
  return (
    <PressableScale
      accessibilityLabel={`Crew ${crew.name}`}
      onPress={onPress}
      style={[styles.tile, { backgroundColor: roles.surface, borderColor: alpha(look.color, 0.4) }]}
    >
      <CrewTile {...look} />
      <Text variant="label" center numberOfLines={2} style={styles.name}>
        {crew.name}
      </Text>
    </PressableScale>
  );
}

const TILE = 104;

const styles = StyleSheet.create({
  hub: { gap: ROW_GAP },
  head: { minHeight: 20, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  new: { minHeight: 32, marginVertical: -6, flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  tile: {
    width: TILE,
    minHeight: TILE,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingVertical: SPACING.sm,
    paddingHorizontal: SPACING.xs,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
  },
  dashed: { borderStyle: 'dashed' },
  name: { alignSelf: 'stretch', letterSpacing: 0 },
});

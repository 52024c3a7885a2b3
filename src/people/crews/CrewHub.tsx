/*
 * Lists pending invitations above a horizontal rail of the user's crews, and opens the sheets for
 * creating and viewing a crew. Invitations and crews come from one read, so a single `reload`
 * refreshes both after an answer, a creation or a change in the detail sheet. Two pieces of local
 * state, `isCreating` and `open`, decide which sheet is mounted.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Crew } from '../../data/people/crewManager';
import { alpha, GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { LazySheet } from '../../ui/overlay/LazySheet';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { CrewIcon } from './CrewIcon';
import { CrewInviteCard } from './CrewInviteCard';
import { useCrewStyle } from './crewStyle';
import { useCrewsAndInvites } from './useCrewsAndInvites';

/**
 * Dynamic imports load each sheet's code when it is first needed. Defined outside the component,
 * the loaders keep the same identity on every render.
 */
const loadCreateSheet = () => import('./CreateCrewModal');
const loadCrewSheet = () => import('./CrewDetailModal');

/** The user's crews and invitations. */
export default function CrewHub({ userId }: { userId: string }) {
  const colors = useColors();
  // `value` is undefined until the first read delivers, hence the optional chaining below. The
  // placeholder tile needs loading without a value, so a refresh does not put it beside crews
  // already listed.
  const { state, value, reload } = useCrewsAndInvites(userId);
  const [isCreating, setCreating] = useState(false);
  // Holds the crew object as it was when opened, not a reference into the list. A later reload
  // does not change what the open sheet receives.
  const [open, setOpen] = useState<Crew | null>(null);
  const create = () => setCreating(true);
  return (
    <View style={styles.hub}>
      {value?.invites.map((invite) => (
        <CrewInviteCard key={invite.id} invite={invite} onResponded={reload} />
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
          style={[styles.tile, styles.dashed, { borderColor: colors.tintLine }]}
        >
          <Icon name="plus" size={22} color="primaryInk" />
          <Text variant="label" color="primaryInk" center>
            New Crew
          </Text>
        </PressableScale>
        {state === 'loading' && !value && (
          <Skeleton width={CARD_SIZE} height={CARD_SIZE} radius={RADIUS.glass} />
        )}
        {value?.crews.map((crew) => (
          <CrewCard key={crew.id} crew={crew} onPress={() => setOpen(crew)} />
        ))}
      </Rail>
      {isCreating && (
        <LazySheet
          load={loadCreateSheet}
          props={{
            // The form calls this first and `onClose` right after, so the new crew's detail sheet
            // takes the place of the form. The crew comes from the write itself, so opening it
            // need not wait for the reload.
            onCreated: (crew) => {
              reload();
              setOpen(crew);
            },
            onClose: () => setCreating(false),
          }}
        />
      )}
      {open && (
        <LazySheet
          key={open.id}
          load={loadCrewSheet}
          props={{ crew: open, userId, onChanged: reload, onClose: () => setOpen(null) }}
        />
      )}
    </View>
  );
}

/**
 * One tile of the rail. The whole tile is the button, and its border takes the crew's color at 40%
 * opacity.
 */
function CrewCard({ crew, onPress }: { crew: Crew; onPress: () => void }) {
  const colors = useColors();
  const crewStyle = useCrewStyle(crew);
  return (
    <PressableScale
      accessibilityLabel={`Crew ${crew.name}`}
      onPress={onPress}
      style={[styles.tile, { backgroundColor: colors.surface, borderColor: alpha(crewStyle.color, 0.4) }]}
    >
      <CrewIcon {...crewStyle} />
      <Text variant="label" center numberOfLines={2} style={styles.name}>
        {crew.name}
      </Text>
    </PressableScale>
  );
}

/**
 * Must be defined before `styles`, which reads it while the module loads. The components above may
 * use it because they read it only on render.
 */
const CARD_SIZE = 104;

const styles = StyleSheet.create({
  hub: { gap: ROW_GAP },
  head: { minHeight: 20, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  new: { minHeight: 32, marginVertical: -6, flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  tile: {
    width: CARD_SIZE,
    minHeight: CARD_SIZE,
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

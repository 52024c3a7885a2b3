import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { type Decision, RoyalGovernance } from '../../data/economy/royalGovernance';
import { useRead } from '../../data/kit/useRead';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { GoldPanel } from './GoldPanel';

/** What is open for a vote. */
export function Decrees({ userId }: { userId: string }) {
  const { state, value, reload } = useRead(userId, RoyalGovernance.getOpenProposals);
  return (
    <GoldPanel title="Active Decrees" isLit>
      <Text variant="caption">Stake your Voru-Equity to shape the Kingdom's economic laws.</Text>
      <ListStates
        state={state}
        label="Decrees"
        onRetry={reload}
        empty={null}
        skeleton={<SkeletonRows avatar={0} />}
      >
        {value?.map(({ id, title, description, governance_votes: [own] }) => (
          <Decree
            key={id}
            title={title}
            description={description}
            stored={own?.vote as Decision | undefined}
            onVote={(vote) => RoyalGovernance.castRoyalVote(userId, id, vote)}
            onRefused={reload}
          />
        ))}
      </ListStates>
    </GoldPanel>
  );
}

interface DecreeProps {
  title: string;
  description: string | null;
  /** How the person voted; nobody votes twice. */
  stored?: Decision;
  onVote: (vote: Decision) => Promise<true>;
  /** It may be closed by now, or voted on from another device. */
  onRefused: () => void;
}

function Decree({ title, description, stored, onVote, onRefused }: DecreeProps) {
  const roles = useRoles();
  const [busy, setBusy] = useState<Decision | null>(null);
  const [cast, setCast] = useState<Decision | null>(null);
  const own = cast ?? stored;
  const choices = [
    { vote: 'yes', label: 'Decree yes', color: roles.success },
    { vote: 'no', label: 'Decree no', color: roles.danger },
  ] as const;
  const chosen = choices.find(({ vote }) => vote === own);

  const decide = async (vote: Decision) => {
    setBusy(vote);
    try {
      await onVote(vote);
      setCast(vote);
      tell('Your decree has been recorded, Royal Raroz.', 'success');
    } catch (error) {
      tell((error as Error).message, 'error');
      onRefused();
    }
    setBusy(null);
  };

  return (
    <View role="group" aria-label={title} style={[styles.decree, { backgroundColor: roles.fill }]}>
      <Text variant="row">{title}</Text>
      {!!description && (
        <Text variant="cardBody" color="muted">
          {description}
        </Text>
      )}
      {chosen ? (
        <View style={styles.own}>
          <Icon name="check-circle" size={16} color={roles.ink(chosen.color)} />
          <Text variant="label" color={roles.ink(chosen.color)}>
            You voted {chosen.vote}
          </Text>
        </View>
      ) : (
        <View style={styles.choices}>
          {choices.map(({ vote, label, color }) => (
            <Button
              key={vote}
              kind="soft"
              label={label}
              color={color}
              busy={busy === vote}
              disabled={!!busy}
              onPress={() => void decide(vote)}
              style={styles.choice}
            />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  decree: { gap: SPACING.sm, padding: ROW_GAP, borderRadius: RADIUS.input },
  choices: { flexDirection: 'row', gap: SPACING.sm, paddingTop: SPACING.xs },
  choice: { flex: 1 },
  own: { minHeight: 32, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});

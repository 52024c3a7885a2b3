/*
 * Lists the open proposals and lets the user vote yes or no on each. The list reads the proposals
 * together with the user's stored vote, and each `Decree` sends its own vote through `onVote`. An
 * accepted vote is remembered in the decree without reading the list again; a rejected one reloads
 * the list, so that it shows what the backend holds.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import { type CouncilVote, RoyalGovernance } from '../../data/economy/royalGovernance';
import { useRead } from '../../data/kit/useRead';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { GoldPanel } from './GoldPanel';

/** Open votes of the council. */
export function DecreeList({ userId }: { userId: string }) {
  // The first entry of `governance_votes` is used as the user's vote. An empty list gives
  // undefined, and the decree then offers its buttons.
  const { state, value, reload } = useRead(userId, RoyalGovernance.getOpenProposals);
  return (
    <GoldPanel title="Active Decrees" isHighlighted>
      <Text variant="caption">Stake your Voru-Equity to shape the Kingdom's economic laws.</Text>
      <ListStates
        state={state}
        label="Decrees"
        onRetry={reload}
        empty={null}
        skeleton={<SkeletonRows avatar={0} />}
      >
        {value?.map(({ id, title, description, governance_votes: [ownVote] }) => (
          <Decree
            key={id}
            title={title}
            description={description}
            storedVote={ownVote?.vote as CouncilVote | undefined}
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
  /** The user's stored vote; it can't be changed. */
  storedVote?: CouncilVote;
  /**
   * Must reject if the vote wasn't stored, because resolving is taken as success.
   */
  onVote: (vote: CouncilVote) => Promise<true>;
  /** Called when the backend rejects the vote: it may be closed, or was cast on another device. */
  onRefused: () => void;
}

function Decree({ title, description, storedVote, onVote, onRefused }: DecreeProps) {
  const colors = useColors();
  // The vote being sent, not just a flag: the pressed button shows as busy while both are
  // disabled.
  const [busy, setBusy] = useState<CouncilVote | null>(null);
  // The vote accepted since this decree was mounted. It takes precedence over `storedVote`, which
  // stays undefined until the list is read again.
  const [cast, setCast] = useState<CouncilVote | null>(null);
  const currentVote = cast ?? storedVote;
  // Built during rendering because the colors come from the theme.
  const choices = [
    { vote: 'yes', label: 'Decree yes', color: colors.success },
    { vote: 'no', label: 'Decree no', color: colors.danger },
  ] as const;
  // Undefined until there is a vote. Once it is found, the result replaces the buttons, so no
  // second vote can be cast from here.
  const selectedChoice = choices.find(({ vote }) => vote === currentVote);

  const submitVote = async (vote: CouncilVote) => {
    setBusy(vote);
    try {
      await onVote(vote);
      // Set only after the backend has accepted the vote, so a rejected one never appears as cast.
      setCast(vote);
      showToast('Your decree has been recorded, Royal Raroz.', 'success');
    } catch (error) {
      // The error's message is shown to the user as it is.
      showToast((error as Error).message, 'error');
      onRefused();
    }
    // Reached after success and failure alike, so the buttons work again after a rejected vote.
    setBusy(null);
  };

  return (
    <View role="group" aria-label={title} style={[styles.decree, { backgroundColor: colors.fill }]}>
      <Text variant="row">{title}</Text>
      {!!description && (
        <Text variant="cardBody" color="muted">
          {description}
        </Text>
      )}
      {selectedChoice ? (
        <View style={styles.own}>
          <Icon name="check-circle" size={16} color={colors.ink(selectedChoice.color)} />
          <Text variant="label" color={colors.ink(selectedChoice.color)}>
            You voted {selectedChoice.vote}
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
              onPress={() => void submitVote(vote)}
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

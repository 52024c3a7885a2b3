import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { openSignIn, type ScreenProps } from '../../shell/screens';
import { PAGE_BOTTOM_SPACE, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ErrorState } from '../../ui/ErrorState';
import { InlineError } from '../../ui/InlineError';
import { SmartImage } from '../../ui/media/SmartImage';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { SheetTitleBar } from '../../ui/SheetTitleBar';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { ClubCreateModal } from '../clubs/ClubCreateModal';
import { ElectedRoleCard } from './ElectedRoleCard';
import { type GovernanceState, useGovernance } from './useGovernance';

/** Elections of a competition's officials, by open ballot among its teams. */
export default function TournamentGovernancePanel({ competitionId, onClose }: ScreenProps<'governance'>) {
  const ballot = useGovernance(competitionId);
  const [isClubFormOpen, setClubFormOpen] = useState(false);
  const { state, isRead, reload, name, threshold, teams, isMember } = ballot;
  return (
    <Sheet
      kind="full"
      label={name}
      onClose={onClose}
      header={
        <SheetTitleBar
          title={name}
          caption={`Elect the officials · ${threshold} teams to win a seat`}
          onClose={onClose}
        />
      }
    >
      <View style={styles.page}>
        {isRead ? (
          <>
            {state === 'error' && <InlineError title="The votes could not be refreshed" onRetry={reload} />}
            {teams.length > 0 ? (
              <VotingClubPicker ballot={ballot} />
            ) : (
              <NoVotingClub
                onFound={() => (isMember ? setClubFormOpen(true) : openSignIn('Sign in to create a club'))}
              />
            )}
            {ballot.offices.map((role) => (
              <ElectedRoleCard key={role.key} role={role} ballot={ballot} />
            ))}
            <Text variant="caption" center>
              {`Open ballot for trust — every team’s vote is visible. A new candidate who passes ${threshold} replaces the holder.`}
            </Text>
          </>
        ) : state === 'error' ? (
          <ErrorState
            title="The offices could not be loaded"
            message="Check your connection and try again."
            onRetry={reload}
          />
        ) : (
          <View role="status" aria-busy aria-label="Loading" style={styles.page}>
            {[1, 2, 3].map((index) => (
              <Skeleton key={index} height={168} radius={18} />
            ))}
          </View>
        )}
      </View>
      {isClubFormOpen && <ClubCreateModal onStored={reload} onClose={() => setClubFormOpen(false)} />}
    </Sheet>
  );
}

/** Selects the club in whose name the user votes. Owners of several clubs still have one vote. */
function VotingClubPicker({ ballot: { teams, clubId, setClubId } }: { ballot: GovernanceState }) {
  const colors = useColors();
  return (
    <View style={styles.as}>
      <Text variant="over">Vote as</Text>
      <View role="radiogroup" aria-label="Vote as" {...arrowKeyNavigation} style={styles.words}>
        <Rail label="Your clubs" bleed={0}>
          {teams.map(({ id, name, short_name, logo_url }) => {
            const isChosen = id === clubId;
            return (
              <PressableScale
                key={id}
                role="radio"
                tabIndex={rovingTabIndex(isChosen)}
                accessibilityLabel={name}
                accessibilityState={{ checked: isChosen }}
                haptic="select"
                onPress={() => setClubId(id)}
                style={[styles.team, { backgroundColor: isChosen ? colors.primary : colors.fill }]}
              >
                {!!logo_url && <SmartImage source={thumb.avatar(logo_url)} style={styles.crest} />}
                <Text variant="row" color={isChosen ? colors.onPrimary : 'text'}>
                  {short_name || name}
                </Text>
              </PressableScale>
            );
          })}
        </Rail>
      </View>
    </View>
  );
}

function NoVotingClub({ onFound }: { onFound: () => void }) {
  const colors = useColors();
  return (
    <View style={[styles.none, { backgroundColor: colors.tint }]}>
      <Text variant="cardBody">
        Only clubs that play here vote. Ask the organiser to link yours to its team.
      </Text>
      <Button icon="plus" label="Create your club" onPress={onFound} />
    </View>
  );
}

const styles = StyleSheet.create({
  words: { flex: 1, minWidth: 0 },
  page: { gap: ROW_GAP, paddingTop: SPACING.xs, paddingBottom: PAGE_BOTTOM_SPACE },
  as: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  team: {
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    borderRadius: RADIUS.pill,
  },
  crest: { width: 26, height: 26, borderRadius: 13, marginLeft: -SPACING.sm },
  none: { gap: ROW_GAP, padding: SPACING.md, borderRadius: RADIUS.glass },
});

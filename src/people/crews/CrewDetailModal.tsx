/*
 * Shows one crew in a sheet: its members, the followed people who can be invited, and the action
 * to leave or delete it. Data and writes come from `useCrew`, while this component decides what is
 * visible and which buttons are enabled. Two values steer most of that: `isOwner` switches between
 * the owner's and a member's controls, and `busy` names the one pending action so that the other
 * actions are disabled meanwhile. Both lists draw their people through `CrewPersonRow` and differ
 * in the control at the end of the row.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { Crew, CrewPerson } from '../../data/people/crewManager';
import { ReportButton } from '../../eventkit/ReportButton';
import { openProfile } from '../../shell/screens';
import { alpha, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { PressableScale } from '../../ui/PressableScale';
import { SearchField } from '../../ui/SearchField';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { CrewIcon } from './CrewIcon';
import { useCrewStyle } from './crewStyle';
import { useCrew } from './useCrew';

interface Props {
  /**
   * The header and description are drawn from this object at once, without waiting for the members
   * to load.
   */
  crew: Crew;
  userId: string;
  /**
   * Called by `useCrew` after an attempt to leave or delete, even a failed one, and when the
   * viewer turns out to be no longer a member.
   */
  onChanged: () => void;
  onClose: () => void;
}

/** Members of a crew, invitations, and leaving it. */
export default function CrewDetailModal(props: Props) {
  // The props go to `useCrew` unchanged as well, so the hook can close the sheet itself after
  // leaving or being removed.
  const { crew, onClose } = props;
  const colors = useColors();
  const crewStyle = useCrewStyle(crew);
  // `busy` is null when idle, the id of a person while that person is being invited or removed, or
  // "leave" while the viewer leaves or deletes the crew.
  const { state, members, candidates, reload, isOwner, invited, busy, invite, removeMember, leave } =
    useCrew(props);
  // `members` is an empty array until the first load succeeds, so zero here means "not known yet"
  // as well as "none". That is why the header leaves the count out instead of showing 0.
  const count = members.length;
  const danger = colors.ink(colors.danger);
  // The error depends on `state` alone and can therefore stand above members that are still held.
  // The skeleton needs both loading and an empty list, so a reload does not replace rows already
  // on screen. Members, invitations and the leave button all wait for `count > 0`, because before
  // that there is nobody to act on.
  return (
    <Sheet
      label={crew.name}
      maxHeight={0.88}
      onClose={onClose}
      header={
        <View style={styles.header}>
          <View
            style={[
              styles.light,
              gradient(
                `linear-gradient(180deg, ${alpha(crewStyle.color, 0.2)}, ${alpha(crewStyle.color, 0)})`,
              ),
            ]}
          />
          <CrewIcon {...crewStyle} size={60} />
          <View style={styles.title}>
            <Text variant="title" numberOfLines={1}>
              {crew.name}
            </Text>
            <Text variant="cardBody" color="muted">
              {!!count && `${count} ${count === 1 ? 'member' : 'members'}`}
            </Text>
          </View>
          {!isOwner && <ReportButton kind="crew" id={crew.id} subject={`crew ${crew.name}`} />}
          <IconButton icon="x" label="Close" onPress={onClose} />
        </View>
      }
    >
      {!!crew.description && (
        <Text color="muted" style={styles.about}>
          {crew.description}
        </Text>
      )}
      {state === 'error' && (
        <InlineError title="This crew could not be loaded" onRetry={reload} style={styles.problem} />
      )}
      {state === 'loading' && !count && <SkeletonRows count={4} avatar={40} />}
      {count > 0 && (
        <>
          <Text variant="over" style={styles.label}>
            Members
          </Text>
          {members.map((member) => (
            <CrewPersonRow
              key={member.id}
              person={member}
              fallbackName="member"
              end={
                member.role === 'owner' ? (
                  <View style={[styles.owner, { backgroundColor: colors.soft(crewStyle.color) }]}>
                    <Text variant="over" color={colors.softInk(crewStyle.color)}>
                      Owner
                    </Text>
                  </View>
                ) : (
                  isOwner && (
                    <IconButton
                      kind="plain"
                      icon="x"
                      iconSize={18}
                      label={`Remove @${member.username || 'member'}`}
                      color={colors.muted}
                      disabled={!!busy}
                      onPress={() => void removeMember(member)}
                    />
                  )
                )
              }
            />
          ))}
          <View style={[styles.line, { backgroundColor: colors.line }]} />
          <Text variant="over" style={styles.label}>
            Invite people you follow
          </Text>
          {candidates.isSearched && (
            <SearchField
              placeholder="Search by username..."
              value={candidates.text}
              onChangeText={candidates.setText}
              style={styles.search}
            />
          )}
          <ListStates
            state={candidates.state}
            label="People you follow"
            onRetry={candidates.reload}
            empty={
              <Text variant="cardBody" color="muted" style={styles.nobody}>
                {candidates.text.trim()
                  ? 'Nobody you follow goes by that name, or they are in this crew.'
                  : "Everyone you follow is already in this crew, or you're not following anyone yet."}
              </Text>
            }
          >
            {candidates.people.map((person) => {
              // `invited` covers invitations sent since this sheet was opened, and it keeps the
              // button at "Invited" while the person remains a candidate.
              const isInvited = invited.has(person.id);
              // With `busy` equal to this person's id, this button shows the progress and the
              // other invite buttons are disabled. With "leave", which is not this person's id,
              // the button is disabled without showing progress. An invited person's button stays
              // disabled in either case.
              return (
                <CrewPersonRow
                  key={person.id}
                  person={person}
                  fallbackName="raroz"
                  end={
                    <Button
                      kind={isInvited ? 'smallDone' : 'smallSoft'}
                      label={isInvited ? 'Invited' : 'Invite'}
                      accessibilityLabel={`${isInvited ? 'Invited' : 'Invite'} @${person.username}`}
                      disabled={isInvited || (!!busy && busy !== person.id)}
                      busy={busy === person.id}
                      onPress={() => void invite(person)}
                    />
                  }
                />
              );
            })}
          </ListStates>
          <View style={[styles.line, { backgroundColor: colors.line }]} />
          <PressableScale
            accessibilityLabel={isOwner ? 'Delete crew' : 'Leave crew'}
            accessibilityState={{ disabled: !!busy, busy: busy === 'leave' }}
            disabled={!!busy}
            onPress={() => void leave()}
            style={styles.leave}
          >
            {busy === 'leave' ? (
              <ActivityIndicator size={18} color={danger} />
            ) : (
              <Icon name={isOwner ? 'trash-2' : 'log-out'} size={18} color={danger} />
            )}
            <Text variant="row" color={danger}>
              {isOwner ? 'Delete crew' : 'Leave crew'}
            </Text>
          </PressableScale>
        </>
      )}
    </Sheet>
  );
}

interface CrewPersonRowProps {
  /**
   * Only the id is required, because it is what opens the profile; name and picture may be
   * missing.
   */
  person: Pick<CrewPerson, 'id'> & Partial<CrewPerson>;
  /** Shown for a person without a name. */
  fallbackName: string;
  /**
   * Control at the end of the row. The member list passes `false` when the viewer is not the
   * owner, which React renders as nothing.
   */
  end?: React.ReactNode;
}

const CrewPersonRow = ({ person, fallbackName, end }: CrewPersonRowProps) => (
  <PersonRow
    avatar={{ name: person.username, url: person.avatar_url, size: 40 }}
    title={`@${person.username || fallbackName}`}
    onPress={() => void openProfile(person.id, person)}
    end={end}
  />
);

/**
 * `light` is taken out of the layout and ignores touches, so the glow can reach below the header
 * without blocking what lies there. `minWidth: 0` lets a long crew name shrink and be cut off
 * instead of pushing the header buttons out. The negative horizontal margin on `line` extends it
 * by `SPACING.lg` on both sides.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingTop: 26,
    paddingBottom: ROW_GAP,
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.md,
  },
  light: { position: 'absolute', top: 0, left: 0, right: 0, height: 190, pointerEvents: 'none' },
  title: { flex: 1, minWidth: 0, gap: 2 },
  problem: { marginBottom: SPACING.md },
  about: { paddingBottom: SPACING.md },
  label: { paddingBottom: SPACING.xs },
  owner: { minHeight: 24, justifyContent: 'center', paddingHorizontal: SPACING.sm, borderRadius: 8 },
  line: { height: 1, marginHorizontal: -SPACING.lg, marginVertical: SPACING.md },
  search: { marginVertical: SPACING.xs },
  nobody: { paddingVertical: SPACING.sm },
  leave: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    marginVertical: -SPACING.xs,
    borderRadius: 14,
  },
});

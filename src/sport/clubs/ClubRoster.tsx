/*
 * Renders club members as rows that open the person's profile. The component holds no state of its
 * own: removal is handed to the caller through `onRemove`, and the list changes only when the
 * caller passes new `members`.
 */
import { View } from 'react-native';
import { capitalize } from '../../data/sport/talentConfig';
import { openProfile } from '../../shell/screens';
import { useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import type { ClubMember } from './useClubPage';

/** Members of the club; its owner can remove them. */
export function ClubRoster({
  members,
  onRemove,
}: {
  members: readonly ClubMember[];
  /**
   * Leaving this out hides every remove button, so the caller decides who may remove members.
   */
  onRemove?: (member: ClubMember) => void;
}) {
  const colors = useColors();
  return (
    <View role="list" aria-label="Members">
      {members.map((member) => {
        const { id, user_id, profiles: person, role, position, season, jersey_number } = member;
        // `||` skips empty strings as well as null, so the name is never blank. A member without
        // any name and with jersey number 7 is titled “Member #7”.
        const name = person?.display_name || person?.username || member.display_name || 'Member';
        // Without a joined profile the row cannot be pressed. The owner's row has no remove button
        // even when `onRemove` is given.
        return (
          <View key={id} role="listitem">
            <PersonRow
              avatar={{ name, url: person?.avatar_url, size: 44 }}
              title={jersey_number ? `${name} #${jersey_number}` : name}
              caption={[capitalize(role), position].filter(Boolean).join(' · ')}
              note={season ?? undefined}
              onPress={person ? () => void openProfile(user_id, { username: person.username }) : undefined}
              end={
                onRemove &&
                role !== 'owner' && (
                  <IconButton
                    kind="plain"
                    icon="x"
                    iconSize={18}
                    label={`Remove ${name}`}
                    color={colors.muted}
                    onPress={() => onRemove(member)}
                  />
                )
              }
              style={{ minHeight: 64 }}
            />
          </View>
        );
      })}
    </View>
  );
}

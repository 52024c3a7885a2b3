import type { PathCrossing } from '../../data/people/pathMap';
import { openProfile } from '../../shell/doors';
import { useRoles } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  crossing: PathCrossing;
  isStarred: boolean;
  onStar: () => void;
}

/** Somebody whose path crossed the viewer's, with a star to give. */
export function CrossingRow({ crossing, isStarred, onStar }: Props) {
  const roles = useRoles();
  const { other_user_id, profiles: person } = crossing;
  const name = person?.username || 'Unknown';
  const count = crossing.cross_count || 1;
  return (
    <PersonRow
      avatar={{ name, url: person?.avatar_url, size: 40 }}
      title={person?.username ? `@${name}` : name}
      caption={`Crossed your path ${count} ${count === 1 ? 'time' : 'times'}`}
      accessibilityHint="Opens their profile"
      onPress={() => openProfile(other_user_id, person ?? undefined)}
      end={
        <PressableScale
          accessibilityLabel={isStarred ? `Star sent to ${name}` : `Give ${name} a star`}
          accessibilityState={{ disabled: isStarred }}
          disabled={isStarred}
          haptic="select"
          onPress={onStar}
          style={{
            width: 44,
            height: 44,
            borderRadius: 22,
            alignItems: 'center',
            justifyContent: 'center',
            backgroundColor: isStarred ? roles.tint : roles.fill,
          }}
        >
          <Text variant="heading" maxFontSizeMultiplier={1} accessibilityRole="none">
            {isStarred ? '⭐' : '☆'}
          </Text>
        </PressableScale>
      }
    />
  );
}

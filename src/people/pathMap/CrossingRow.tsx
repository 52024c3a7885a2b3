import type { CrossedPathEntry } from '../../data/events/door/checkInManager';
import { openProfile } from '../../shell/screens';
import { useColors } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  person: CrossedPathEntry;
  isStarred: boolean;
  onStar: () => void;
}

/** A person whose path crossed the user's, with a star button. */
export function CrossingRow({ person, isStarred, onStar }: Props) {
  const colors = useColors();
  const { id, username, avatar_url, crossings } = person;
  const name = username || 'Unknown';
  return (
    <PersonRow
      avatar={{ name, url: avatar_url, size: 40 }}
      title={username ? `@${name}` : name}
      caption={`Crossed your path ${crossings} ${crossings === 1 ? 'time' : 'times'}`}
      accessibilityHint="Opens their profile"
      onPress={() => openProfile(id, person)}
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
            backgroundColor: isStarred ? colors.tint : colors.fill,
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

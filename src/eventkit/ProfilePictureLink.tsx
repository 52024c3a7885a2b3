import type { ViewStyle } from 'react-native';
import { openProfile, type Person } from '../shell/screens';
import { PressableScale } from '../ui/PressableScale';

interface ProfilePictureLinkProps {
  person: Person;
  /** Size of the profile picture below. */
  size: number;
  /** Center of the profile picture. */
  at: Pick<ViewStyle, 'top' | 'left'>;
}

/** Transparent button over a profile picture on a card with another link. Opens the profile. */
export function ProfilePictureLink({ person, size, at }: ProfilePictureLinkProps) {
  const side = Math.max(44, size);
  return (
    <PressableScale
      accessibilityLabel={`Open profile of ${person.username}`}
      onPress={() => void openProfile(person.id, person)}
      style={[
        { position: 'absolute', width: side, height: side, borderRadius: side / 2 },
        { ...at, marginLeft: -side / 2, marginTop: -side / 2 },
      ]}
    />
  );
}

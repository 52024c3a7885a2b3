import type { ViewStyle } from 'react-native';
import { openProfile, type Person } from '../shell/screens';
import { PressableScale } from '../ui/PressableScale';

interface ProfilePictureLinkProps {
  person: Person;
  /** Size of the profile picture under the button. */
  size: number;
  /** Center of the profile picture. */
  position: Pick<ViewStyle, 'top' | 'left'>;
}

/**
 * Shows a transparent button over a profile picture, which opens the profile. Used on cards that are links
 * themselves.
 */
export function ProfilePictureLink({ person, size, position }: ProfilePictureLinkProps) {
  const touchSize = Math.max(44, size);
  return (
    <PressableScale
      accessibilityLabel={`Open profile of ${person.username}`}
      onPress={() => void openProfile(person.id, person)}
      style={[
        { position: 'absolute', width: touchSize, height: touchSize, borderRadius: touchSize / 2 },
        { ...position, marginLeft: -touchSize / 2, marginTop: -touchSize / 2 },
      ]}
    />
  );
}

import type { ViewStyle } from 'react-native';
import { openProfile, type Person } from '../shell/screens';
import { PressableScale } from '../ui/PressableScale';

interface ProfilePictureLinkProps {
  person: Person;
  /** Of the face below it. */
  size: number;
  /** Where the face's middle is. */
  at: Pick<ViewStyle, 'top' | 'left'>;
}

/** Lies over a face on a card that leads elsewhere: whoever taps the face wants to know who that is. */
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

/*
 * Draws the first `max` people as a row of avatars that overlap by negative margins. Each sits on
 * a disc in the background colour, which shows as a gap between neighbours.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../theme';
import { Avatar, type AvatarProps } from './Avatar';

export type AvatarStackProps = Pick<AvatarProps, 'palette' | 'fallback' | 'background'> & {
  people: readonly { id?: string; name?: string | null; url?: string | null; color?: string }[];
  size?: number;
  /**
   * Further people are left out, without a "+3" or similar.
   */
  max?: number;
};

/**
 * Overlapping avatars, the first on top. Hidden from screen readers, since the text next to them names the
 * people.
 */
export function AvatarStack({ people, size = 20, max = 4, background, ...avatarProps }: AvatarStackProps) {
  const colors = useColors();
  const visiblePeople = people.slice(0, max);
  const border = background ?? colors.background;
  // With size 20, each disc is 24 wide including its border. The first margin of -2 aligns the
  // picture itself with the row's left edge; later ones are -6 - 2 = -8, so discs start 16 apart.
  // The falling `zIndex` reverses the usual order, in which later siblings cover earlier ones.
  return (
    <View style={styles.row} aria-hidden>
      {visiblePeople.map((person, index) => (
        <View
          key={person.id ?? index}
          style={{
            borderWidth: 2,
            borderColor: border,
            backgroundColor: border,
            borderRadius: size,
            marginLeft: index ? -Math.round(size * 0.3) - 2 : -2,
            zIndex: visiblePeople.length - index,
          }}
        >
          <Avatar {...avatarProps} name={person.name} url={person.url} color={person.color} size={size} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', alignItems: 'center' } });

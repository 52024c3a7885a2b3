// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { alpha, useColors } from '../../theme';
import { SmartImage } from '../../ui/media/SmartImage';
import { Text } from '../../ui/Text';
import { luminance } from './luminance';
import type { MatchCardTeam } from './parseMatchCard';
import { teamColor } from './teamColor';

/** Shows a team's crest in a ring of its color, or its initial. */
export function Crest({
  team,
  size,
  color = teamColor(team),
  isOnDark = false,
}: {
  team: MatchCardTeam;
  size: number;
  color?: string;
  /** True to use colors for the dark match card instead of the theme's. */
  isOnDark?: boolean;
}) {
  const colors = useColors();
  const logo = team.logo_url || team.logo;
  const ringStyle = { width: size, height: size, borderRadius: size / 2, borderWidth: 2, borderColor: color };
  if (logo) return <SmartImage source={thumb.avatarLg(logo)} fallbackIcon="shield" style={ringStyle} />;
  const [initial = '?'] = String(team.name ?? '').trim();
  return (
    <View style={[ringStyle, styles.letter, { backgroundColor: alpha(color, 0.15) }]}>
      <Text
        allowFontScaling={false}
        color={!isOnDark ? colors.softInk(color) : luminance(color) > 0.35 ? color : '#ffffff'}
        style={{ fontSize: 0.42 * size, lineHeight: 0.52 * size, fontWeight: '900' }}
      >
        {initial.toUpperCase()}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ letter: { alignItems: 'center', justifyContent: 'center' } });

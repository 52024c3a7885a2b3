import { StyleSheet, View } from 'react-native';
import { useNow } from '../../../core/hooks/useMinute';
import { isOnline } from '../../../data/people/isOnline';
import { useIdentity } from '../../../shell/identity/useIdentity';
import { useAuth } from '../../../shell/session/useAuth';
import { GUTTER, useColors } from '../../../theme';
import { Avatar } from '../../../ui/Avatar';
import { Icon } from '../../../ui/Icon';
import { Text } from '../../../ui/Text';
import { SettingsPanel } from '../../SettingsPanel';

/** Shown in ghost and incognito mode, which don't hide the user's name on hosted events and guest lists. */
const VISIBLE_TO_HOSTS_NOTE =
  'Events that you host still name you, and the team of one you go to reads your name on its guest list.';

/** Preview of what others see: only the alias in ghost mode, nothing in incognito mode. */
export function PublicProfilePreview({ bio, location }: { bio: string; location: string }) {
  const colors = useColors();
  const { profile } = useAuth();
  const { identityMode, isVisible, getGhostAlias } = useIdentity();
  const isOnlineNow = useNow((now) => !!profile?.show_online && isOnline(profile, now));
  if (!isVisible()) {
    return (
      <SettingsPanel>
        <Text color="muted">Nobody sees you: you are incognito. {VISIBLE_TO_HOSTS_NOTE}</Text>
      </SettingsPanel>
    );
  }
  const isGhost = identityMode === 'ghost';
  const name = isGhost ? getGhostAlias(profile?.id) : (profile?.username ?? 'you');
  return (
    <SettingsPanel style={styles.card}>
      <Avatar name={name} url={isGhost ? null : profile?.avatar_url} size={54} />
      <View style={styles.text}>
        <Text variant="heading" numberOfLines={1}>
          @{name}
        </Text>
        {isGhost ? (
          <Text variant="caption">
            Others see this alias and none of your details. {VISIBLE_TO_HOSTS_NOTE}
          </Text>
        ) : (
          <>
            <Text variant="cardBody" numberOfLines={2}>
              {bio.trim() || 'No bio yet...'}
            </Text>
            {!!location.trim() && (
              <View style={styles.place}>
                <Icon name="map-pin" size={14} color="muted" />
                <Text variant="caption" numberOfLines={1}>
                  {location.trim()}
                </Text>
              </View>
            )}
            {isOnlineNow && (
              <Text variant="small" color={colors.ink(colors.success)}>
                Online now
              </Text>
            )}
          </>
        )}
      </View>
    </SettingsPanel>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: GUTTER },
  text: { flex: 1, minWidth: 0, gap: 2 },
  place: { flexDirection: 'row', alignItems: 'center', gap: 6 },
});

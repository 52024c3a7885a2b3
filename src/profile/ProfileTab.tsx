import { StyleSheet, View } from 'react-native';
import { openSignUp } from '../shell/doors';
import { LegalRows } from '../shell/LegalRows';
import { useAuth } from '../shell/session/useAuth';
import { UnbuiltTab } from '../shell/UnbuiltTab';
import { GUTTER, SPACING } from '../theme';
import { OwnPage } from './page/OwnPage';

/** The tab "Rera Vode": the own profile, or what there would be with one. */
export default function ProfileTab() {
  const { user } = useAuth();
  if (user) return <OwnPage userId={user.id} />;
  return (
    <UnbuiltTab
      title="Rera Vode"
      caption="My royalty"
      lead="Join Dav Orozo"
      line="Sign in to unlock your profile, find nearby people, and track your vibe."
      heading="What is yours with an account"
      holds={[
        { icon: 'check-circle', text: 'Your place at events, with a ticket for the door' },
        { icon: 'users', text: 'The people you go out with' },
        { icon: 'shield', text: 'You decide who sees you, and when' },
      ]}
      action={{ label: 'Sign in / Join now', onPress: () => void openSignUp() }}
    >
      <View style={styles.legal}>
        <LegalRows />
      </View>
    </UnbuiltTab>
  );
}

const styles = StyleSheet.create({ legal: { marginHorizontal: GUTTER, marginTop: SPACING.lg } });

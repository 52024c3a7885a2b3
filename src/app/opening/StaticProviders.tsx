import type { ReactNode } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { IDENTITY_MODES } from '../../shell/identity/modes';
import { IdentityContext, type IdentityState } from '../../shell/identity/useIdentity';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import { ThemeProvider } from '../../theme';
import { readSafeAreaInsets } from '../../ui/readSafeAreaInsets.web';

/** Provides the app's contexts with the values that are known before the app runs. */
export function StaticProviders({ userId, children }: { userId: string | null; children: ReactNode }) {
  const auth = { user: userId && { id: userId } } as AuthState;
  const identity = { identityMode: 'public', modeConfig: IDENTITY_MODES.public } as IdentityState;
  return (
    <ThemeProvider>
      <AuthContext value={auth}>
        <IdentityContext value={identity}>
          <SafeAreaInsetsContext value={readSafeAreaInsets()}>{children}</SafeAreaInsetsContext>
        </IdentityContext>
      </AuthContext>
    </ThemeProvider>
  );
}

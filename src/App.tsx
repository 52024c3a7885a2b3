import { lazy, Suspense, useEffect, useState } from 'react';
import { ActivityIndicator, StatusBar, StyleSheet, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { installGlobalErrorHandler, validateEnv } from './core/startupGuards';
import { CurrencyProvider } from './device/CurrencyProvider';
import { MainNavigator } from './MainNavigator';
import { doors } from './screens/doors';
import { slots } from './screens/slots';
import { setDoors } from './shell/doors';
import { IdentityProvider } from './shell/identity/IdentityProvider';
import { AppLockGate } from './shell/lock/AppLockGate';
import { AuthProvider } from './shell/session/AuthProvider';
import { setSlots } from './shell/slots';
import { askFirstPage } from './shell/start/prewarmSections';
import { TutorialProvider } from './shell/tutorials/TutorialProvider';
import { ThemeProvider } from './theme';
import { ErrorBoundary } from './ui/ErrorBoundary';
import { loadLineIcons } from './ui/Icon';
import { loadMaterialIcons } from './ui/MaterialIcon';
import { OverlayHost } from './ui/overlay/OverlayHost';
import { pageHistory } from './ui/overlay/pageHistory';
import { ToastProvider } from './ui/toast/ToastProvider';

installGlobalErrorHandler();
validateEnv();
setDoors(doors);
setSlots(slots);
void askFirstPage();

/** A font that does not come must not keep the app closed. */
const FONT_PATIENCE_MS = 3000;

const KitPage = __DEV__ ? lazy(() => import('./ui/kit/KitPage')) : null;

export function App() {
  const [hasIcons, setHasIcons] = useState(false);
  useEffect(() => {
    const open = () => setHasIcons(true);
    const timer = setTimeout(open, FONT_PATIENCE_MS);
    loadLineIcons().then(open, open);
    loadMaterialIcons().catch(() => {});
    return () => clearTimeout(timer);
  }, []);
  if (!hasIcons) return <Opening />;

  return (
    <ErrorBoundary>
      <SafeAreaProvider>
        <ThemeProvider>
          <AuthProvider>
            <IdentityProvider>
              <CurrencyProvider>
                <TutorialProvider>
                  <ToastProvider>
                    <ErrorBoundary>
                      <AppLockGate>
                        <OverlayHost>
                          {KitPage && pageHistory.now().page === '/kit' ? (
                            <Suspense>
                              <KitPage />
                            </Suspense>
                          ) : (
                            <MainNavigator />
                          )}
                        </OverlayHost>
                      </AppLockGate>
                    </ErrorBoundary>
                  </ToastProvider>
                </TutorialProvider>
              </CurrencyProvider>
            </IdentityProvider>
          </AuthProvider>
        </ThemeProvider>
      </SafeAreaProvider>
    </ErrorBoundary>
  );
}

/** Before anything is known, the theme included. */
function Opening() {
  return (
    <View style={styles.opening}>
      <StatusBar barStyle="light-content" backgroundColor="#0d1112" />
      <ActivityIndicator size="large" color="#00f2ff" accessibilityLabel="Opening" />
    </View>
  );
}

const styles = StyleSheet.create({
  opening: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#0d1112' },
});

import { lazy, type ReactNode, Suspense } from 'react';
import { report } from '../core/backend/report';
import { setReporter } from '../core/log';
import { validateEnv } from '../core/settings/startupGuards';
import { installGlobalErrorHandler, setProductionReporter } from '../core/settings/uncaughtErrors';
import { CurrencyProvider } from '../device/CurrencyProvider';
import { IdentityProvider } from '../shell/identity/IdentityProvider';
import { AppLockGate } from '../shell/lock/AppLockGate';
import { registerScreens } from '../shell/screens';
import { AuthProvider } from '../shell/session/AuthProvider';
import { addSlots } from '../shell/slots';
import { TutorialProvider, useTutorial } from '../shell/tutorials/TutorialProvider';
import { UpdateGate } from '../shell/UpdateGate';
import { ThemeProvider } from '../theme';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { Lazy } from '../ui/lazyComponent';
import { OverlayHost } from '../ui/overlay/OverlayHost';
import { pageHistory } from '../ui/overlay/pageHistory';
import { SafeAreaRoot } from '../ui/SafeAreaRoot';
import { ToastProvider } from '../ui/toast/ToastProvider';
import { MainNavigator } from './MainNavigator';
import { screens } from './screens';
import { slots } from './slots';

installGlobalErrorHandler();
setReporter((error, tag) => report(tag, error));
setProductionReporter((error, isFatal) => report(isFatal ? 'Uncaught' : 'Unhandled', error));
validateEnv();
registerScreens(screens);
addSlots(slots);

const loadLockedResponses = () =>
  import('./AfterStart').then(({ LockedNotificationResponses }) => ({
    default: LockedNotificationResponses,
  }));
const loadNewSafetyAlert = () => import('../shell/safety/NewSafetyAlert');
const KitPage = __DEV__ ? lazy(() => import('./kit/KitPage')) : null;

/**
 * Provides the user's currency. Looks up the country only after the welcome tutorial, because this may ask
 * for the location.
 */
function LocalCurrency({ children }: { children: ReactNode }) {
  const { isReady, hasLaunched, activeTutorial } = useTutorial();
  const isIntroDone = isReady && hasLaunched && activeTutorial?.tutorial.id !== 'welcome';
  return <CurrencyProvider mayAskLocation={isIntroDone}>{children}</CurrencyProvider>;
}

export function App() {
  return (
    <ErrorBoundary>
      <SafeAreaRoot>
        <ThemeProvider>
          <AuthProvider>
            <IdentityProvider>
              <TutorialProvider>
                <ToastProvider>
                  <ErrorBoundary>
                    <AppLockGate lockedContent={<Lazy load={loadLockedResponses} props={{}} />}>
                      {/* Keep this inside the lock gate: its location prompt would dismiss the biometric prompt. */}
                      <LocalCurrency>
                        <OverlayHost>
                          {KitPage && pageHistory.now().page === '/kit' ? (
                            <Suspense>
                              <KitPage />
                            </Suspense>
                          ) : (
                            <UpdateGate>
                              <MainNavigator />
                            </UpdateGate>
                          )}
                        </OverlayHost>
                        <Lazy load={loadNewSafetyAlert} props={{}} />
                      </LocalCurrency>
                    </AppLockGate>
                  </ErrorBoundary>
                </ToastProvider>
              </TutorialProvider>
            </IdentityProvider>
          </AuthProvider>
        </ThemeProvider>
      </SafeAreaRoot>
    </ErrorBoundary>
  );
}

// These components render rarely or have few children, so compiled memoization would only add code to the
// initial bundle.
'use no memo';

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { browserStore } from '../core/store/browserStore';
import { appUpdate } from '../device/appUpdate';
import { RADIUS, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { useInstallPrompt, useNewVersion } from './browserApp.web';

const DISMISSED_KEY = '@zuzez_install_later';
/**
 * Thirty days in milliseconds.
 */
const DISMISSED_MS = 30 * 24 * 3_600_000;

/**
 * With nothing stored the time counts as 0, which is 1970, so the difference far exceeds thirty
 * days and the hint may show.
 */
const wasDismissedRecently = () => Date.now() - Number(browserStore.get(DISMISSED_KEY) ?? 0) < DISMISSED_MS;

/** Offers to install the web app or to load a new version. */
export function BrowserHints() {
  const hasNewVersion = useNewVersion();
  const install = useInstallPrompt();
  // Passed uncalled, so storage is read only on mount; a hint that was dismissed doesn't return
  // while this stays mounted.
  const [isDismissed, setDismissed] = useState(wasDismissedRecently);
  // The stored time covers later visits, the state hides the strip right away.
  const dismiss = () => {
    browserStore.set(DISMISSED_KEY, String(Date.now()));
    setDismissed(true);
  };
  // Comes before the install offer and ignores an earlier dismissal. Without `onClose` the strip
  // has no close button.
  if (hasNewVersion) {
    return <Strip text="A new version is ready." action="Reload" onAction={appUpdate.install} />;
  }
  if (!install || isDismissed) return null;
  return (
    <Strip
      text="Dav Orozo works as an app of its own too."
      action="Install"
      onAction={async () => {
        // A falsy result counts as "Not now" and hides the offer for the same thirty days. After a
        // truthy one nothing is stored.
        if (!(await install())) dismiss();
      }}
      onClose={dismiss}
    />
  );
}

/**
 * The close button appears only if `onClose` is given.
 */
function Strip({
  text,
  action,
  onAction,
  onClose,
}: {
  text: string;
  action: string;
  onAction: () => void;
  onClose?: () => void;
}) {
  const colors = useColors();
  return (
    <View
      role="status"
      style={[
        styles.strip,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <Text variant="caption" color="text" style={styles.text}>
        {text}
      </Text>
      <Button kind="small" label={action} onPress={onAction} />
      {onClose && (
        <IconButton icon="x" label="Not now" kind="plain" size={36} iconSize={18} onPress={onClose} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    alignSelf: 'center',
    width: '96%',
    maxWidth: 480,
    marginVertical: SPACING.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingVertical: SPACING.sm,
    paddingLeft: SPACING.md,
    paddingRight: SPACING.sm,
    borderWidth: 1,
    borderRadius: RADIUS.input,
  },
  text: { flex: 1, fontWeight: '600' },
});

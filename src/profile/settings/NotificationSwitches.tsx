/*
 * Offers switches for push notifications, event emails and sound effects, each with a different
 * home for its setting. Push combines the profile's token with the browser's own state, emails are
 * a profile column, and sound belongs to the sound module on the device. Push and email changes
 * show the wanted position while the request runs and then fall back to the stored one, so a
 * failed change flips back by itself. Sound changes at once.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, View } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import { showToast } from '../../core/toast';
import { NotificationService } from '../../data/notifications/notificationService';
import { areNotificationsAllowed, HAS_BACKGROUND_PUSH } from '../../device/push';
import { SoundFX } from '../../device/soundFx';
import { useAuth } from '../../shell/session/useAuth';
import { useColors } from '../../theme';
import { ToggleRow } from '../../ui/ToggleRow';

const PUSH_DESCRIPTION = 'RSVPs, messages, follows and event reminders';
/** iOS browsers show no notifications, regardless of the settings. */
const PERMISSION_DENIED_TEXT = HAS_BACKGROUND_PUSH
  ? 'Enable notifications in your device settings.'
  : 'This browser shows no notifications, or its settings refuse them for this page.';
const REGISTRATION_FAILED_TEXT = `This phone could not be signed up for notifications. Try again with a better connection.${
  PLATFORM === 'android' ? ' Phones without Google Play services get none.' : ''
}`;

export function NotificationSwitches() {
  const colors = useColors();
  const { user, profile, refreshProfile, updateProfile } = useAuth();
  // Null means that no change is running. Otherwise it holds the wanted position, which overrides
  // the stored one and disables the switch.
  const [pendingPush, setPendingPush] = useState<boolean | null>(null);
  const [pendingEmails, setPendingEmails] = useState<boolean | null>(null);
  const [sound, setSound] = useState(SoundFX.isEnabled);
  // The first render may come before the stored choice is loaded, so the switch reads it again
  // after `init`.
  useEffect(() => {
    void SoundFX.init().then(() => setSound(SoundFX.isEnabled()));
  }, []);
  /** Browsers keep their own notification state; the profile's `push_token` is for native apps only. */
  const [isBrowserOn, setBrowserOn] = useState(NotificationService.isWebPushEnabled);
  const [isSilenced, setSilenced] = useState(false);
  // Asks again whenever the profile object changes, since a refresh can bring another token.
  useEffect(() => {
    if (profile?.push_token) void NotificationService.isSilenced(profile.push_token).then(setSilenced);
  }, [profile]);
  // Native push needs all three: a platform with background push, a stored token, and a token that
  // is not silenced. A browser counts through its own flag alone.
  const hasPush = (HAS_BACKGROUND_PUSH && !!profile?.push_token && !isSilenced) || isBrowserOn;

  const changePush = async (on: boolean) => {
    if (!user) return;
    setPendingPush(on);
    if (on) {
      const isOn = await NotificationService.enablePush(user.id);
      // Asked only after a failure, to tell a refused permission from a failed registration. If
      // the question itself fails, it counts as not allowed.
      const isAllowed = !isOn && (await areNotificationsAllowed().catch(() => false));
      showToast(
        isOn ? 'Notifications on 🔔' : isAllowed ? REGISTRATION_FAILED_TEXT : PERMISSION_DENIED_TEXT,
        isOn ? 'success' : 'info',
      );
    } else if (await NotificationService.disablePush(user.id)) showToast('Notifications off', 'info');
    else showToast('Could not change notifications.', 'error');
    // The profile and the browser flag are brought up to date before the pending value is dropped.
    // In the other order the switch would jump back to its old position for a moment.
    await refreshProfile();
    setBrowserOn(NotificationService.isWebPushEnabled());
    setPendingPush(null);
  };
  const changeEmails = async (on: boolean) => {
    setPendingEmails(on);
    // On failure only the message is needed: clearing the pending value below brings the stored
    // choice back.
    if (!(await updateProfile({ wants_email: on }))) showToast('Could not change emails.', 'error');
    setPendingEmails(null);
  };
  const changeSound = (on: boolean) => {
    // The switch moves without waiting for the setting to be stored, so it needs no pending state.
    setSound(on);
    void SoundFX.setEnabled(on);
    showToast(on ? 'Sound effects on 🔊' : 'Sound effects off', on ? 'success' : 'info');
  };

  return (
    <View>
      <ToggleRow
        title="Push notifications"
        caption={
          HAS_BACKGROUND_PUSH
            ? PUSH_DESCRIPTION
            : `${PUSH_DESCRIPTION}. In a browser only while this page is open.`
        }
        value={pendingPush ?? hasPush}
        disabled={!user || pendingPush !== null}
        onChange={changePush}
      />
      {pendingPush !== null && <ActivityIndicator color={colors.primary} accessibilityLabel="Changing" />}
      <ToggleRow
        title="Email me about new events"
        value={pendingEmails ?? !!profile?.wants_email}
        disabled={!profile || pendingEmails !== null}
        onChange={changeEmails}
      />
      <ToggleRow
        title="Sound effects"
        caption="Signature Zuzez sounds for messages, pings & Touch Downs"
        value={sound}
        onChange={changeSound}
      />
    </View>
  );
}

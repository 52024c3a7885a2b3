/*
 * Shows the user's name, username, bio and website on their own profile, and lets them edit both
 * names in place. Each name has a draft state that doubles as its open flag: null shows a button,
 * and a string shows a field holding that text. The buttons, bio and link read the props rather
 * than the drafts, so a saved change appears there only once new props arrive. Both save handlers
 * return a text when the change failed, and the field then stays open with the draft kept.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { excessLengthText } from '../../core/text/limits';
import { safeOpenExternal } from '../../core/text/links';
import { showToast } from '../../core/toast';
import { changeUsername } from '../../shell/session/account';
import { normalizeUsername } from '../../shell/session/accountRules';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Chip } from '../../ui/Chip';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { InlineNameField } from './InlineNameField';
import type { OwnProfileRow } from './useOwnProfileRow';

/**
 * Stands in for a null or empty bio once the row is there. Until then the bio line holds a single
 * space, so this text doesn't flash up before the real bio.
 */
const DEFAULT_BIO = 'Dav Orozo — I got you ✦';
const MAX_NAME_LENGTH = 40;

const websiteHostOf = (website: string) =>
  website
    .trim()
    .replace(/^https?:\/\/(www\.)?/i, '')
    .split('/')[0];

/** Returns a ref for the button that opened the field; the button is focused when the field closes. */
function useRestoreFocus(isOpen: boolean) {
  const button = useRef<ViewInstance>(null);
  // False at first, so that mounting the page with a closed field doesn't take the focus.
  const wasOpen = useRef(false);
  useEffect(() => {
    // The button is unmounted while the field is open. React attaches refs before it runs effects,
    // so the ref is filled again by the time this runs.
    if (wasOpen.current && !isOpen) button.current?.focus();
    // Must come after the comparison; set earlier, it would equal isOpen and the focus would never
    // return.
    wasOpen.current = isOpen;
  }, [isOpen]);
  return button;
}

/** Username, display name and bio; both names are edited in place. */
export function OwnProfileNames({ username, row }: { username: string; row: OwnProfileRow | null }) {
  const { user, updateProfile, refreshProfile } = useAuth();
  // An empty string is an open field with nothing typed, so compare with null and don't test for
  // truthiness.
  const [name, setName] = useState<string | null>(null);
  const [handle, setHandle] = useState<string | null>(null);
  const nameButton = useRestoreFocus(name !== null);
  const handleButton = useRestoreFocus(handle !== null);

  const saveName = async (text: string) => {
    const updatedProfile = await updateProfile({ display_name: text });
    // Any falsy result counts as a failure. Leaving here skips the closing and the toast.
    if (!updatedProfile) return 'Failed to update name.';
    setName(null);
    showToast('Name updated!', 'success');
  };
  const saveHandle = async (text: string) => {
    if (!user) return;
    // An unchanged username closes the field without a request or a toast. Only the typed text is
    // normalized for this comparison; changeUsername gets it as typed.
    if (normalizeUsername(text) !== row?.username) {
      const refusal = await changeUsername(user.id, text);
      if (refusal) return refusal;
      // Awaited before the field closes, because the button that then returns shows the username
      // prop and not the draft.
      await refreshProfile();
      showToast('Username updated!', 'success');
    }
    setHandle(null);
  };

  // Both buttons stay disabled until the row is there, as the name draft starts from its
  // display_name. A null display_name opens an empty field, although the button shows the username
  // in its place.
  return (
    <View style={styles.names}>
      {name === null ? (
        <PressableScale
          ref={nameButton}
          accessibilityLabel={`Change your name, ${row?.display_name || username}`}
          scaleTo={0.98}
          disabled={!row}
          onPress={() => setName(row?.display_name ?? '')}
          style={styles.name}
        >
          <Text variant="title" numberOfLines={2} style={styles.shrink}>
            {row?.display_name || username}
          </Text>
          <Icon name="edit-2" size={16} color="muted" />
        </PressableScale>
      ) : (
        <InlineNameField
          label="Name"
          placeholder="Your display name..."
          value={name}
          maxLength={MAX_NAME_LENGTH}
          isReady={!excessLengthText(name, MAX_NAME_LENGTH)}
          onChange={setName}
          onSave={saveName}
          onCancel={() => setName(null)}
        />
      )}
      {handle === null ? (
        <PressableScale
          ref={handleButton}
          accessibilityLabel={`Change your username, @${username}`}
          scaleTo={0.98}
          disabled={!row}
          hitSlop={10}
          onPress={() => setHandle(username)}
          style={styles.handle}
        >
          <Text variant="label" color="primaryInk">
            @{username} ✎
          </Text>
        </PressableScale>
      ) : (
        <InlineNameField
          label="Username"
          placeholder="New username..."
          value={handle}
          isReady
          isHandle
          onChange={setHandle}
          onSave={saveHandle}
          onCancel={() => setHandle(null)}
        />
      )}
      <Text style={styles.bio}>{row ? row.bio || DEFAULT_BIO : ' '}</Text>
      {!!row?.website && (
        <Chip
          icon="link"
          label={websiteHostOf(row.website)}
          accessibilityLabel={`Open ${websiteHostOf(row.website)}`}
          onPress={() => void safeOpenExternal(row.website)}
          style={styles.link}
        />
      )}
    </View>
  );
}

/**
 * The container stretches its children, which gives the fields the full width; the buttons and the
 * chip opt out with flex-start. The shrink style lets a long name wrap instead of pushing the
 * pencil icon out.
 */
const styles = StyleSheet.create({
  names: { gap: SPACING.xs, alignItems: 'stretch' },
  name: { alignSelf: 'flex-start', maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 10 },
  shrink: { flexShrink: 1, minWidth: 0 },
  handle: { alignSelf: 'flex-start', minHeight: 24, justifyContent: 'center' },
  bio: { marginTop: 2 },
  link: { alignSelf: 'flex-start', marginTop: SPACING.xs },
});

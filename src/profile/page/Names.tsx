/*
 * Shows the display name and the username as buttons that turn into edit fields where they stand,
 * followed by the bio and the website. For either name the state is null while it is closed and
 * holds the draft while it is open. Saving returns the problem as text and keeps the field open,
 * or sets the state back to null, which brings the button back and returns the focus to it. Both
 * buttons stay disabled until the row is there.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { tell } from '../../core/tell';
import { tooLong } from '../../core/text/limits';
import { safeOpenExternal } from '../../core/text/links';
import { changeHandle } from '../../shell/session/account';
import { cleanUsername } from '../../shell/session/accountRules';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Chip } from '../../ui/Chip';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { NameEdit } from './NameEdit';
import type { OwnRow } from './useOwnRow';

/** What the profile says when its owner says nothing. */
const MOTTO = 'Dav Orozo — I got you ✦';
const MOST_NAME = 40;

const hostOf = (website: string) =>
  website
    .trim()
    .replace(/^https?:\/\/(www\.)?/i, '')
    .split('/')[0];

/** The button that opened a field has the keyboard again once that is closed. */
function useWayBack(isOpen: boolean) {
  const button = useRef<ViewInstance>(null);
  // Remembers the previous state, so that the first render, where the field is closed as well,
  // doesn't take the focus.
  const wasOpen = useRef(false);
  useEffect(() => {
    // The effect runs after the button has been mounted again, so its ref is set by then. The old
    // state has to be compared before the next line overwrites it.
    if (wasOpen.current && !isOpen) button.current?.focus();
    wasOpen.current = isOpen;
  }, [isOpen]);
  return button;
}

/** Both names, each changed where it stands, and what the person says of themselves. */
export function Names({ username, row }: { username: string; row: OwnRow | null }) {
  const { user, updateProfile, refreshProfile } = useAuth();
  // Null and an empty string differ: somebody without a display name opens the field with '',
  // which must still count as open. Hence the comparisons with null below.
  const [name, setName] = useState<string | null>(null);
  const [handle, setHandle] = useState<string | null>(null);
  const nameButton = useWayBack(name !== null);
  const handleButton = useWayBack(handle !== null);

  const saveName = async (typed: string) => {
    // A falsy result keeps the draft, so the person can try again without typing it anew.
    const stored = await updateProfile({ display_name: typed });
    if (!stored) return 'Failed to update name.';
    setName(null);
    tell('Name updated!', 'success');
  };
  const saveHandle = async (typed: string) => {
    if (!user) return;
    // Compared in its cleaned form: a draft that comes down to the stored username skips the
    // request and the success message, and just closes the field.
    if (cleanUsername(typed) !== row?.username) {
      const refusal = await changeHandle(user.id, typed);
      if (refusal) return refusal;
      // Awaited before the field closes, as changeHandle works outside the session's own
      // updateProfile. A refusal has returned by now, so nothing is reread for it.
      await refreshProfile();
      tell('Username updated!', 'success');
    }
    setHandle(null);
  };

  // The name button falls back to the username when there is no display name, though its field
  // then opens empty. The bio's text has three cases: a single space without a row, which keeps
  // the line's place, the motto when the row has no bio, and otherwise the bio itself.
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
        <NameEdit
          label="Name"
          placeholder="Your display name..."
          value={name}
          most={MOST_NAME}
          isReady={!tooLong(name, MOST_NAME)}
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
        <NameEdit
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
      <Text style={styles.bio}>{row ? row.bio || MOTTO : ' '}</Text>
      {!!row?.website && (
        <Chip
          icon="link"
          label={hostOf(row.website)}
          accessibilityLabel={`Open ${hostOf(row.website)}`}
          onPress={() => void safeOpenExternal(row.website)}
          style={styles.link}
        />
      )}
    </View>
  );
}

/**
 * The name may shrink and wrap so that the pencil beside it stays within the row.
 */
const styles = StyleSheet.create({
  names: { gap: SPACING.xs, alignItems: 'stretch' },
  name: { alignSelf: 'flex-start', maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 10 },
  shrink: { flexShrink: 1, minWidth: 0 },
  handle: { alignSelf: 'flex-start', minHeight: 24, justifyContent: 'center' },
  bio: { marginTop: 2 },
  link: { alignSelf: 'flex-start', marginTop: SPACING.xs },
});

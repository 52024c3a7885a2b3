/*
 * Shows one found person with a profile link, a chat button and a dividing line. The caller
 * supplies the lines below the name as children and describes them again in `detailsLabel`, since
 * the row sets its own accessibility label. Online state is derived from the person's presence
 * fields and feeds both avatar and label.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isOnline } from '../../data/people/isOnline';
import { openConversation, openProfile, openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PersonRow, type PersonRowProps } from '../../ui/PersonRow';

interface ListedPerson {
  id: string;
  username: string;
  avatar_url: string | null;
  is_verified?: boolean;
  is_online?: boolean;
  last_seen?: string | null;
}

/**
 * `time` and `side` go straight to `PersonRow`. They are spread first, so the props set here would
 * win over any of the same name.
 */
type Props = Pick<PersonRowProps, 'time' | 'side'> & {
  person: ListedPerson;
  /** Describes the lines below the name for screen readers. */
  detailsLabel: string;
  children: ReactNode;
};

/** A person in search results: the row opens the profile, its button the chat. */
export function PersonResultRow({ person, detailsLabel, children, ...row }: Props) {
  const colors = useColors();
  // Needed only for the chat button, which opens the sign-in prompt when there is no user. The
  // profile opens either way.
  const { user } = useAuth();
  const { id, username, avatar_url } = person;
  const online = useNow((now) => isOnline(person, now));
  return (
    <View>
      <PersonRow
        {...row}
        avatar={{ name: username, url: avatar_url, size: 52, online }}
        title={`@${username}`}
        mark={person.is_verified ? <Icon name="check-circle" size={14} color="primaryInk" /> : undefined}
        accessibilityLabel={[
          `@${username}`,
          person.is_verified && 'verified',
          online && 'online',
          detailsLabel,
        ]
          .filter(Boolean)
          .join(', ')}
        accessibilityHint="Opens their profile"
        onPress={() => openProfile(id, person)}
        end={
          <IconButton
            icon="message-circle"
            size={40}
            label={`Message @${username}`}
            color={colors.primaryInk}
            onPress={() =>
              user ? openConversation({ id, username, avatar_url }) : openSignIn('Sign in to write to people')
            }
            style={{ backgroundColor: colors.tint }}
          />
        }
        style={styles.row}
      >
        {children}
      </PersonRow>
      <View style={[styles.line, { backgroundColor: colors.line }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { paddingVertical: 10 },
  line: { height: 1, marginLeft: 64 },
});

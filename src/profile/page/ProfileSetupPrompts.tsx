/*
 * Lists the steps a user still has to take to complete their profile, and renders nothing when
 * none is left. Whether a step is done comes entirely from the props, so a row disappears once the
 * parent passes new values.
 */
import { View } from 'react-native';
import { openScreen } from '../../shell/screens';
import { ListRow } from '../../ui/ListRow';
import { SettingsPanel } from '../SettingsPanel';

interface Props {
  hasPicture: boolean;
  hasBio: boolean;
  /** The user has no points, followers or events yet, and follows nobody. */
  isNew: boolean;
  onPicture: () => void;
}

/** Prompts to complete a new profile; each disappears when done. */
export function ProfileSetupPrompts({ hasPicture, hasBio, isNew, onPicture }: Props) {
  // The titles serve as React keys below and must differ. The event prompt follows isNew, so a
  // first follower is enough to remove it.
  const all = [
    {
      icon: 'camera',
      title: 'Add a picture',
      caption: 'So that people know you at the door',
      isDone: hasPicture,
      onPress: onPicture,
    },
    {
      icon: 'edit-3',
      title: 'Say who you are',
      caption: 'One line under your name is enough',
      isDone: hasBio,
      onPress: () => openScreen('editProfile', {}),
    },
    {
      icon: 'calendar',
      title: 'Post your first event',
      caption: 'A braai counts too',
      isDone: !isNew,
      onPress: () => openScreen('postEvent', {}),
    },
  ];
  // Filtering comes before the rows are numbered, so the first open prompt has no divider even if
  // the picture prompt is gone.
  const open = all.filter(({ isDone }) => !isDone);
  if (!open.length) return null;
  return (
    <SettingsPanel title="Make it yours">
      <View>
        {open.map(({ icon, title, caption, onPress }, index) => (
          <ListRow
            key={title}
            icon={icon}
            title={title}
            caption={caption}
            hasDivider={index > 0}
            onPress={onPress}
          />
        ))}
      </View>
    </SettingsPanel>
  );
}

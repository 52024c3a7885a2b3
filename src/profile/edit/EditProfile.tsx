import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { useUnsent } from '../../data/kit/outbox';
import type { DoorProps } from '../../shell/doors';
import { openDoor } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { YoungNote } from '../../shell/session/YoungNote';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { SmartImage } from '../../ui/media/SmartImage';
import { Sheet } from '../../ui/overlay/Sheet';
import { PictureLabel } from '../../ui/PictureLabel';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { KeptChanges } from '../KeptChanges';
import { PictureProblem } from '../page/PictureProblem';
import { AGE_SEARCH_NOTE } from '../settings/findMe/BirthdayFields';
import { changePicture } from './changePicture';
import { ownPictures, shownAs } from './ownPictures';
import { GENDERS, useEditProfile } from './useEditProfile';

/** What others read about the person, and what only the app knows. */
export default function EditProfile({ onClose }: DoorProps<'editProfile'>) {
  const form = useEditProfile(onClose);
  return (
    <Sheet
      title="Edit Profile"
      caption={`@${form.username}`}
      closeOnVeil={!form.isChanged}
      onClose={onClose}
      footer={
        <View style={styles.foot}>
          {!!form.problem && <InlineError title={form.problem} />}
          <Button label="Save Profile" busy={form.busy} disabled={!form.canSave} wide onPress={form.save} />
        </View>
      }
    >
      <View style={styles.page}>
        {form.isBack && <KeptChanges onDiscard={form.discard} />}
        <Pictures />
        <Group title="On your profile" icon="eye">
          <TextField
            label="Bio"
            placeholder="Tell vibers about yourself..."
            {...form.text('bio')}
            multiline
          />
          <TextField
            label="Location"
            hint="What others read when they find you. We also use it to show you events near you."
            placeholder="City, Country"
            {...form.text('location')}
          />
          <View style={styles.choice}>
            <Text variant="over">Gender</Text>
            <ChipRow
              label="Gender"
              mode="toggle"
              wrap
              options={GENDERS}
              value={form.gender}
              onChange={form.setGender}
            />
          </View>
        </Group>
        <Group title="Only you" icon="lock">
          <TextField
            label="Website / Link"
            placeholder="https://..."
            keyboardType="url"
            autoCapitalize="none"
            autoCorrect={false}
            {...form.text('website')}
          />
          {form.birthday ? (
            <View style={styles.choice}>
              <Text variant="over">Birth Year</Text>
              <View style={styles.born}>
                <Text style={styles.fill}>{form.birthday}, from your birthday</Text>
                <Button
                  kind="ghost"
                  label="Change birthday"
                  onPress={() => openDoor('findMe', { field: 'birthday' })}
                />
              </View>
              <Text variant="caption">{AGE_SEARCH_NOTE}</Text>
            </View>
          ) : (
            <View style={styles.choice}>
              <TextField
                label="Birth Year"
                placeholder="e.g. 1998"
                keyboardType="number-pad"
                maxLength={4}
                value={form.birthYear}
                onChangeText={form.setBirthYear}
                hint={AGE_SEARCH_NOTE}
              />
              <YoungNote born={{ birth_year: form.newBirthYear }} />
            </View>
          )}
          <View style={styles.choice}>
            <Text variant="over">What are you looking for?</Text>
            <ChipRow
              label="What are you looking for?"
              mode="toggle"
              wrap
              options={form.wishes}
              value={form.lookingFor}
              onChange={form.setLookingFor}
            />
          </View>
          <TextField
            label="Preferred Areas / Neighbourhoods"
            placeholder="e.g. Sandton, Melville, Soweto..."
            {...form.text('preferred_areas')}
          />
        </Group>
      </View>
    </Sheet>
  );
}

function Pictures() {
  const roles = useRoles();
  const { user, profile } = useAuth();
  const pictures = useUnsent(ownPictures, user?.id);
  const chosen = (kind: string) => pictures.findLast((one) => one.kind === kind);
  const face = shownAs(chosen('avatar'), profile?.avatar_url);
  const cover = shownAs(chosen('cover'), thumb.coverSm(profile?.cover_url));
  const change = (kind: 'avatar' | 'cover', hasOne: boolean) => () =>
    void (user && changePicture(kind, user.id, hasOne));
  return (
    <View style={styles.pictures}>
      <View style={styles.row}>
        <PressableScale accessibilityLabel="Change your profile picture" onPress={change('avatar', !!face)}>
          <Avatar name={profile?.username} url={face} size={84} />
          <View style={[styles.camera, { backgroundColor: roles.primary, borderColor: roles.surface }]}>
            <Icon name="camera" size={13} color="onPrimary" />
          </View>
        </PressableScale>
        <PressableScale
          accessibilityLabel="Change Cover Photo"
          onPress={change('cover', !!cover)}
          style={[styles.cover, { backgroundColor: roles.tint }]}
        >
          {!!cover && <SmartImage source={cover} style={StyleSheet.absoluteFill} />}
          <PictureLabel icon="image" label="Change Cover Photo" style={styles.label} />
        </PressableScale>
      </View>
      {pictures
        .filter(({ sending, kind }) => sending === 'failed' && kind !== 'gallery')
        .map((picture) => (
          <PictureProblem key={picture.id} picture={picture} />
        ))}
    </View>
  );
}

/** Fields that the same people see. */
function Group({ title, icon, children }: { title: string; icon: string; children: React.ReactNode }) {
  return (
    <View role="group" aria-label={title} style={styles.group}>
      <View style={styles.seen}>
        <Icon name={icon} size={16} color="muted" />
        <Text variant="row" color="muted">
          {title}
        </Text>
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.xl, paddingTop: SPACING.sm },
  pictures: { gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: GUTTER },
  camera: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  cover: {
    flex: 1,
    height: 84,
    borderRadius: 14,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { alignSelf: 'center' },
  group: { gap: GUTTER },
  seen: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  choice: { gap: 6 },
  born: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  fill: { flex: 1 },
  foot: { gap: SPACING.sm },
});

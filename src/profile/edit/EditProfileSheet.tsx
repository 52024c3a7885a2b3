import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { useUnsentEntries } from '../../data/kit/outbox';
import type { ScreenProps } from '../../shell/screens';
import { openBirthday } from '../../shell/screens';
import { MinorNote } from '../../shell/session/MinorNote';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING, useColors } from '../../theme';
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
import { UnsentPictureNotice } from '../page/UnsentPictureNotice';
import { RestoredDraftNotice } from '../RestoredDraftNotice';
import { AGE_SEARCH_NOTE } from '../settings/findMe/BirthdayFields';
import { changePicture } from './changePicture';
import { pictureOutbox, pictureUrlOf } from './pictureOutbox';
import { PROFILE_GENDERS, useProfileForm } from './useProfileForm';

/** Form for the public profile and private details. */
export default function EditProfileSheet({ onClose }: ScreenProps<'editProfile'>) {
  const form = useProfileForm(onClose);
  return (
    <Sheet
      title="Edit Profile"
      caption={`@${form.username}`}
      closeOnBackdrop={!form.isChanged}
      onClose={onClose}
      footer={
        <View style={styles.foot}>
          {!!form.problem && <InlineError title={form.problem} />}
          <Button label="Save Profile" busy={form.busy} disabled={!form.canSave} wide onPress={form.save} />
        </View>
      }
    >
      <View style={styles.page}>
        {form.isDraftRestored && <RestoredDraftNotice onDiscard={form.discard} />}
        <PictureFields />
        <FieldGroupCard title="On your profile" icon="eye">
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
              options={PROFILE_GENDERS}
              value={form.gender}
              onChange={form.setGender}
            />
          </View>
        </FieldGroupCard>
        <FieldGroupCard title="Only you" icon="lock">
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
                <Button kind="ghost" label="Change birthday" onPress={openBirthday} />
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
              <MinorNote born={{ birth_year: form.newBirthYear }} />
            </View>
          )}
          <View style={styles.choice}>
            <Text variant="over">What are you looking for?</Text>
            <ChipRow
              label="What are you looking for?"
              mode="toggle"
              wrap
              options={form.lookingForOptions}
              value={form.lookingFor}
              onChange={form.setLookingFor}
            />
          </View>
          <TextField
            label="Preferred Areas / Neighbourhoods"
            placeholder="e.g. Sandton, Melville, Soweto..."
            {...form.text('preferred_areas')}
          />
        </FieldGroupCard>
      </View>
    </Sheet>
  );
}

function PictureFields() {
  const colors = useColors();
  const { user, profile } = useAuth();
  const pictures = useUnsentEntries(pictureOutbox, user?.id);
  const unsentPictureOf = (kind: string) => pictures.findLast((picture) => picture.kind === kind);
  const face = pictureUrlOf(unsentPictureOf('avatar'), profile?.avatar_url);
  const cover = pictureUrlOf(unsentPictureOf('cover'), thumb.coverSm(profile?.cover_url));
  const change = (kind: 'avatar' | 'cover', hasImage: boolean) => () =>
    void (user && changePicture(kind, user.id, hasImage));
  return (
    <View style={styles.pictures}>
      <View style={styles.row}>
        <PressableScale accessibilityLabel="Change your profile picture" onPress={change('avatar', !!face)}>
          <Avatar name={profile?.username} url={face} size={84} />
          <View style={[styles.camera, { backgroundColor: colors.primary, borderColor: colors.surface }]}>
            <Icon name="camera" size={13} color="onPrimary" />
          </View>
        </PressableScale>
        <PressableScale
          accessibilityLabel="Change Cover Photo"
          onPress={change('cover', !!cover)}
          style={[styles.cover, { backgroundColor: colors.tint }]}
        >
          {!!cover && <SmartImage source={cover} style={StyleSheet.absoluteFill} />}
          <PictureLabel icon="image" label="Change Cover Photo" style={styles.label} />
        </PressableScale>
      </View>
      {pictures
        .filter(({ sending, kind }) => sending === 'failed' && kind !== 'gallery')
        .map((picture) => (
          <UnsentPictureNotice key={picture.id} picture={picture} />
        ))}
    </View>
  );
}

/** Group of fields with a title that says who can see them. */
function FieldGroupCard({
  title,
  icon,
  children,
}: {
  title: string;
  icon: string;
  children: React.ReactNode;
}) {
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

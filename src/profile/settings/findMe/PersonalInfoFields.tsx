import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../../core/hooks/useMinute';
import { COMMUNITY_TAG_GROUPS, LANGUAGE_OPTIONS } from '../../../data/events/audience';
import { isMinor } from '../../../data/people/age';
import { openScreen } from '../../../shell/screens';
import { parseBirthday } from '../../../shell/session/accountRules';
import { useAuth } from '../../../shell/session/useAuth';
import { SPACING } from '../../../theme';
import { ChipRow } from '../../../ui/ChipRow';
import { ListRow } from '../../../ui/ListRow';
import { Text } from '../../../ui/Text';
import { TextField, type TextFieldProps } from '../../../ui/TextField';
import { BirthdayFields } from './BirthdayFields';
import { SiblingsField } from './SiblingsField';
import { FIND_ME_TEXT_LENGTHS, type FindMeForm, type FindMeTextColumn } from './useFindMeForm';

/** Private details, used only to match invitations and events. */
export function PersonalInfoFields({ form }: { form: FindMeForm }) {
  const field = (column: FindMeTextColumn, label: string, more?: Partial<TextFieldProps>) => (
    <TextField
      label={label}
      value={form.text(column)}
      onChangeText={(text) => form.setText(column, text)}
      characterLimit={FIND_ME_TEXT_LENGTHS[column]}
      {...more}
    />
  );
  const now = useMinute();
  const newBirthday = form.isBirthdayNew && parseBirthday(form.birthday, now);
  const { user, profile } = useAuth();
  const signIn = user?.email;
  const isYoung = isMinor(
    newBirthday && 'birth_date' in newBirthday && newBirthday.birth_date ? newBirthday : profile,
    now,
  );
  return (
    <>
      <BirthdayFields birthday={form.birthday} isNew={form.isBirthdayNew} onChange={form.setBirthday} />
      <View style={styles.row}>
        {field('first_name', 'First name', { style: styles.half })}
        {field('surname', 'Surname', { style: styles.half })}
      </View>
      {field('clan_name', 'Clan name (isiduko)', {
        hint: 'Lets you invite people who share your name, surname or clan.',
      })}
      {field('home_village', 'Home village / area', {
        hint: 'Helps hosts invite people from your home area.',
        placeholder: 'e.g. Qunu, Thohoyandou',
      })}
      {field('email', 'Email address', {
        hint: signIn && `You still sign in with ${signIn}.`,
        keyboardType: 'email-address',
        autoCapitalize: 'none',
      })}
      <Text variant="over" style={styles.label}>
        Languages you speak
      </Text>
      <ChipRow
        mode="many"
        wrap
        small
        label="Languages you speak"
        options={LANGUAGE_OPTIONS}
        value={form.list('languages')}
        onChange={(keys) => form.setList('languages', keys)}
      />
      {!isYoung && <CommunitiesField form={form} />}
      <SiblingsField form={form} />
      <ListRow icon="phone" title="Emergency contacts & SOS" onPress={() => openScreen('emergency', {})} />
    </>
  );
}

/** Sensitive personal data, so it isn't requested from minors. */
function CommunitiesField({ form }: { form: FindMeForm }) {
  const tags = form.list('community_tags');
  return (
    <>
      <Text variant="over" style={styles.label}>
        Communities & needs (optional)
      </Text>
      <Text variant="caption">
        Only what you choose to share. Lets events meant for people like you reach you — e.g. accessible
        events, your faith, your life stage. You can clear these any time.
      </Text>
      {Object.entries(COMMUNITY_TAG_GROUPS).map(([group, options]) => (
        <View key={group} style={styles.group}>
          <Text variant="small">{group}</Text>
          <ChipRow
            mode="many"
            wrap
            small
            label={group}
            options={options.map(({ key, label, emoji }) => ({
              key: key as string,
              label: `${emoji} ${label}`,
            }))}
            value={tags}
            onChange={(keys) => form.setList('community_tags', keys)}
          />
        </View>
      ))}
    </>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.sm },
  half: { flex: 1 },
  label: { marginTop: SPACING.sm },
  group: { gap: 6 },
});

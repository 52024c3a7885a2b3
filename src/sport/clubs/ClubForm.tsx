import { StyleSheet, View } from 'react-native';
import { TALENT_OPTIONS } from '../../data/sport/talentConfig';
import { ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { TextField, type TextFieldProps } from '../../ui/TextField';
import { PictureUploadField } from '../PictureUploadField';
import { CLUB_SPORT_TYPES, type ClubFormState, type ClubTextField } from './useClubForm';

const SPORT_OPTIONS = CLUB_SPORT_TYPES.map((key) => ({ key, label: key }));

interface ClubFieldProps extends Omit<TextFieldProps, 'value' | 'onChangeText' | 'characterLimit'> {
  form: ClubFormState;
  field: ClubTextField;
}

const ClubField = ({ form, field, ...props }: ClubFieldProps) => (
  <TextField
    {...props}
    value={form.fields[field]}
    onChangeText={(text) => form.set({ [field]: text })}
    characterLimit={form.maxLengthOf(field)}
    editable={!form.isBusy}
  />
);

/** Form for a new or existing club. Existing ones have more fields. */
export function ClubForm({ form }: { form: ClubFormState }) {
  const { fields, set, isNew } = form;
  return (
    <View style={styles.form}>
      <ClubField
        form={form}
        field="name"
        label="Club name *"
        placeholder="Zola Comets · The Late Jokes"
        counter
      />
      <ClubField
        form={form}
        field="short_name"
        label="Abbreviation"
        placeholder="ZCO"
        autoCapitalize="characters"
        maxLength={form.maxLengthOf('short_name')}
      />
      <FieldGroup label="Category">
        <ChipRow
          label="Category"
          options={TALENT_OPTIONS}
          value={fields.category}
          onChange={(category) => set({ category })}
          bleed={SPACING.lg}
        />
      </FieldGroup>
      {fields.category === 'sport' && (
        <FieldGroup label="Sport / type">
          <ChipRow
            mode="toggle"
            label="Sport / type"
            options={SPORT_OPTIONS}
            value={fields.sport_type || null}
            onChange={(sport_type) => set({ sport_type: sport_type ?? '' })}
            bleed={SPACING.lg}
          />
        </FieldGroup>
      )}
      <ClubField form={form} field="city" label="City" placeholder="Durban · Gauteng" />
      <PictureUploadField
        name="Logo"
        label="Logo / badge"
        shape="avatar"
        icon="shield"
        hint="Square image works best (PNG/JPG)"
        url={fields.logo_url}
        onChange={(logo_url) => set({ logo_url })}
        uploads={form.uploads}
      />
      <ClubField form={form} field="bio" label="Bio" placeholder="About the club..." counter multiline />
      {!isNew && (
        <>
          <PictureUploadField
            name="Banner"
            label="Banner"
            shape="cover"
            icon="image"
            hint="Shown at the top of the club’s page"
            url={fields.banner_url}
            onChange={(banner_url) => set({ banner_url })}
            uploads={form.uploads}
          />
          <ClubField
            form={form}
            field="home_ground"
            label="Home ground"
            placeholder="Zola Sports Ground, Soweto"
          />
          <ClubField
            form={form}
            field="contact_email"
            label="Contact e-mail"
            placeholder="play@zolacomets.example"
            hint="Everybody sees it"
            inputMode="email"
            autoCapitalize="none"
          />
          <ClubField
            form={form}
            field="founded_year"
            label="Founded"
            placeholder="2014"
            inputMode="numeric"
          />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ form: { gap: ROW_GAP, paddingTop: SPACING.xs } });

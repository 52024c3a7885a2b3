import { StyleSheet, View } from 'react-native';
import { openScreen, type ScreenProps } from '../../../shell/screens';
import { useAuth } from '../../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { InlineError } from '../../../ui/InlineError';
import { ListRow } from '../../../ui/ListRow';
import { Sheet } from '../../../ui/overlay/Sheet';
import { Text } from '../../../ui/Text';
import { ExpandableRow } from '../../ExpandableRow';
import { RestoredDraftNotice } from '../../RestoredDraftNotice';
import { SettingsPanel } from '../../SettingsPanel';
import { PrivacySwitches } from '../PrivacySwitches';
import { BioFields } from './BioFields';
import { GoLiveSection } from './GoLiveSection';
import { InterestsField } from './InterestsField';
import { PersonalInfoFields } from './PersonalInfoFields';
import { PublicProfilePreview } from './PublicProfilePreview';
import { useFindMeForm } from './useFindMeForm';

const PUBLIC_HINT = { value: 'On your profile', valueIcon: 'eye' };
const PRIVATE_HINT = { value: 'Only you', valueIcon: 'lock' };

/** Details by which others find the user, and a preview of their profile. */
export default function FindMePage({ onClose }: ScreenProps<'findMe'>) {
  const { profile, loading, refreshProfile } = useAuth();
  const form = useFindMeForm(onClose);
  return (
    <Sheet
      kind="full"
      title="Find Me"
      onClose={onClose}
      footer={
        <View style={styles.foot}>
          {!!form.problem && <InlineError title={form.problem} />}
          <Button
            icon="save"
            label="Save Profile"
            busy={form.busy}
            disabled={!form.canSave}
            wide
            onPress={form.save}
          />
        </View>
      }
    >
      <View style={styles.page}>
        <SettingsPanel rows>
          <View>
            <PrivacySwitches hasSeparators />
          </View>
        </SettingsPanel>
        {!profile && !loading && (
          <InlineError title="Your details could not be loaded" onRetry={() => void refreshProfile()} />
        )}
        {!!profile && form.isDraftRestored && <RestoredDraftNotice onDiscard={form.discard} />}
        {profile ? (
          <View style={styles.groups}>
            <ExpandableRow icon="heart" title="My Interests" {...PUBLIC_HINT}>
              <InterestsField form={form} />
            </ExpandableRow>
            <ExpandableRow icon="map-pin" title="Bio & Location" {...PUBLIC_HINT} hasSeparator>
              <BioFields form={form} />
            </ExpandableRow>
            <ExpandableRow icon="user" title="Personal Info" {...PRIVATE_HINT} hasSeparator>
              <PersonalInfoFields form={form} />
            </ExpandableRow>
          </View>
        ) : (
          <View style={styles.groups}>
            {/* Emergency contacts are available offline too. */}
            <ListRow
              icon="phone"
              title="Emergency contacts & SOS"
              onPress={() => openScreen('emergency', {})}
            />
          </View>
        )}
        <GoLiveSection />
        {!!profile && (
          <>
            <Text variant="heading">Preview — How others see you</Text>
            <PublicProfilePreview bio={form.text('bio')} location={form.text('location')} />
          </>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: GUTTER, paddingTop: SPACING.sm },
  groups: { paddingHorizontal: GUTTER },
  foot: { gap: SPACING.sm },
});

import { StyleSheet, View } from 'react-native';
import { type DoorProps, openDoor } from '../../../shell/doors';
import { useAuth } from '../../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { InlineError } from '../../../ui/InlineError';
import { ListRow } from '../../../ui/ListRow';
import { Sheet } from '../../../ui/overlay/Sheet';
import { Text } from '../../../ui/Text';
import { KeptChanges } from '../../KeptChanges';
import { Panel } from '../../Panel';
import { Unfolding } from '../../Unfolding';
import { PrivacySwitches } from '../PrivacySwitches';
import { BioFields } from './BioFields';
import { GoLive } from './GoLive';
import { Interests } from './Interests';
import { PersonalInfo } from './PersonalInfo';
import { Preview } from './Preview';
import { useFindMe } from './useFindMe';

const SEEN = { value: 'On your profile', valueIcon: 'eye' };
const PRIVATE = { value: 'Only you', valueIcon: 'lock' };

/** How others find the user, and what they see then. */
export default function FindMePage({ field, onClose }: DoorProps<'findMe'>) {
  const { profile, loading, refreshProfile } = useAuth();
  const form = useFindMe(onClose);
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
        <Panel rows>
          <View>
            <PrivacySwitches lines />
          </View>
        </Panel>
        {!profile && !loading && (
          <InlineError
            title="What you told about yourself could not be loaded"
            onRetry={() => void refreshProfile()}
          />
        )}
        {!!profile && form.isBack && <KeptChanges onDiscard={form.discard} />}
        {profile ? (
          <View style={styles.groups}>
            <Unfolding icon="heart" title="My Interests" {...SEEN}>
              <Interests form={form} />
            </Unfolding>
            <Unfolding icon="map-pin" title="Bio & Location" {...SEEN} line>
              <BioFields form={form} />
            </Unfolding>
            <Unfolding icon="user" title="Personal Info" {...PRIVATE} line startsOpen={field === 'birthday'}>
              <PersonalInfo form={form} startsAtBirthday={field === 'birthday'} />
            </Unfolding>
          </View>
        ) : (
          <View style={styles.groups}>
            {/* The people to call are known without a connection too. */}
            <ListRow
              icon="phone"
              title="Emergency contacts & SOS"
              onPress={() => openDoor('emergency', {})}
            />
          </View>
        )}
        <GoLive />
        {!!profile && (
          <>
            <Text variant="heading">Preview — How others see you</Text>
            <Preview bio={form.text('bio')} location={form.text('location')} />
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

import { useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { showToast } from '../../../core/toast';
import { LocationService } from '../../../device/place/locationService';
import { useColors } from '../../../theme';
import { IconButton } from '../../../ui/IconButton';
import { TextField } from '../../../ui/TextField';
import { FIND_ME_TEXT_LENGTHS, type FindMeForm } from './useFindMeForm';

export function BioFields({ form }: { form: FindMeForm }) {
  const colors = useColors();
  const [isLocating, setLocating] = useState(false);

  /** Fills in the name of the current area, never its coordinates: the field is public. */
  const fillArea = async () => {
    setLocating(true);
    const fix = await LocationService.requestAndGet();
    const area = fix && (await LocationService.findArea(fix));
    setLocating(false);
    if (area) form.setText('location', area);
    else
      showToast(
        fix ? 'Your area could not be found. Type it instead.' : 'Location permission required',
        fix ? 'info' : 'error',
      );
  };
  return (
    <>
      <TextField
        label="Bio"
        placeholder="Tell others about yourself..."
        value={form.text('bio')}
        onChangeText={(text) => form.setText('bio', text)}
        characterLimit={FIND_ME_TEXT_LENGTHS.bio}
        counter
        multiline
      />
      <TextField
        label="Location"
        icon="map-pin"
        placeholder="Your city or area..."
        value={form.text('location')}
        onChangeText={(text) => form.setText('location', text)}
        characterLimit={FIND_ME_TEXT_LENGTHS.location}
        end={
          isLocating ? (
            <ActivityIndicator color={colors.primary} accessibilityLabel="Looking up your area" />
          ) : (
            <IconButton kind="plain" icon="crosshair" label="Use the area you are in" onPress={fillArea} />
          )
        }
      />
    </>
  );
}

import { useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { tell } from '../../../core/tell';
import { LocationService } from '../../../device/place/locationService';
import { useRoles } from '../../../theme';
import { IconButton } from '../../../ui/IconButton';
import { TextField } from '../../../ui/TextField';
import { type FindMe, TEXTS } from './useFindMe';

export function BioFields({ form }: { form: FindMe }) {
  const roles = useRoles();
  const [looking, setLooking] = useState(false);

  /** Never the position itself: everybody can read this. */
  const lookUp = async () => {
    setLooking(true);
    const fix = await LocationService.requestAndGet();
    const area = fix && (await LocationService.findArea(fix));
    setLooking(false);
    if (area) form.setText('location', area);
    else
      tell(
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
        most={TEXTS.bio}
        counter
        multiline
      />
      <TextField
        label="Location"
        icon="map-pin"
        placeholder="Your city or area..."
        value={form.text('location')}
        onChangeText={(text) => form.setText('location', text)}
        most={TEXTS.location}
        end={
          looking ? (
            <ActivityIndicator color={roles.primary} accessibilityLabel="Looking up your area" />
          ) : (
            <IconButton kind="plain" icon="crosshair" label="Use the area you are in" onPress={lookUp} />
          )
        }
      />
    </>
  );
}

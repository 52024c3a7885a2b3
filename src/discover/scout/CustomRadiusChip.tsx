import { useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { TYPE, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Pill } from '../../ui/Pill';
import { isOwnRadius, radiusLabel, typedRadius } from './scoutChoices';

interface Props {
  radiusKm: number;
  setRadiusKm: (km: number) => void;
}

/** A radius of one's own, typed in the chip's place. */
export function CustomRadiusChip({ radiusKm, setRadiusKm }: Props) {
  const roles = useRoles();
  const [typed, setTyped] = useState<string | null>(null);
  const isOwn = isOwnRadius(radiusKm);

  if (typed === null) {
    const label = isOwn ? radiusLabel(radiusKm) : 'Custom';
    return (
      <Pill
        label={label}
        accessibilityLabel={isOwn ? `Custom radius, ${label}` : 'Custom radius'}
        icon="sliders"
        soft
        small
        selected={isOwn}
        onPress={() => setTyped(isOwn ? String(radiusKm) : '')}
      />
    );
  }

  const apply = () => {
    const km = typedRadius(typed);
    if (km) setRadiusKm(km);
    setTyped(null);
  };
  return (
    <View style={[styles.entry, { backgroundColor: roles.fillStrong }]}>
      <TextInput
        autoFocus
        value={typed}
        onChangeText={setTyped}
        onSubmitEditing={apply}
        onBlur={apply}
        placeholder="km"
        placeholderTextColor={roles.muted}
        aria-label="Radius in kilometres"
        maxLength={3}
        keyboardType="number-pad"
        style={[TYPE.label, styles.field, { color: roles.text }]}
      />
      <IconButton icon="check" label="Use this radius" kind="plain" size={28} iconSize={16} onPress={apply} />
    </View>
  );
}

const styles = StyleSheet.create({
  entry: { height: 32, borderRadius: 16, paddingLeft: 14, flexDirection: 'row', alignItems: 'center' },
  field: { width: 40, height: 32, padding: 0 },
});

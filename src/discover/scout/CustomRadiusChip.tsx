import { useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { TEXT_STYLES, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Pill } from '../../ui/Pill';
import { isCustomRadius, parseRadius, radiusLabel } from './scoutOptions';

interface Props {
  radiusKm: number;
  setRadiusKm: (km: number) => void;
}

/** Chip with a text field for a custom radius. */
export function CustomRadiusChip({ radiusKm, setRadiusKm }: Props) {
  const colors = useColors();
  const [radiusText, setRadiusText] = useState<string | null>(null);
  const isOwn = isCustomRadius(radiusKm);

  if (radiusText === null) {
    const label = isOwn ? radiusLabel(radiusKm) : 'Custom';
    return (
      <Pill
        label={label}
        accessibilityLabel={isOwn ? `Custom radius, ${label}` : 'Custom radius'}
        icon="sliders"
        soft
        small
        selected={isOwn}
        onPress={() => setRadiusText(isOwn ? String(radiusKm) : '')}
      />
    );
  }

  const apply = () => {
    const km = parseRadius(radiusText);
    if (km) setRadiusKm(km);
    setRadiusText(null);
  };
  return (
    <View style={[styles.entry, { backgroundColor: colors.fillStrong }]}>
      <TextInput
        autoFocus
        value={radiusText}
        onChangeText={setRadiusText}
        onSubmitEditing={apply}
        onBlur={apply}
        placeholder="km"
        placeholderTextColor={colors.muted}
        aria-label="Radius in kilometres"
        maxLength={3}
        keyboardType="number-pad"
        style={[TEXT_STYLES.label, styles.field, { color: colors.text }]}
      />
      <IconButton icon="check" label="Use this radius" kind="plain" size={28} iconSize={16} onPress={apply} />
    </View>
  );
}

const styles = StyleSheet.create({
  entry: { height: 32, borderRadius: 16, paddingLeft: 14, flexDirection: 'row', alignItems: 'center' },
  field: { width: 40, height: 32, padding: 0 },
});

import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface CoverFieldProps {
  url: string | null;
  isUploading: boolean;
  onPress: () => void;
}

/** Shows the event's first picture; a tap replaces it. */
export function CoverField({ url, isUploading, onPress }: CoverFieldProps) {
  const colors = useColors();
  return (
    <FieldGroup label="Cover Photo">
      <PressableScale
        accessibilityLabel={url ? 'Change cover photo' : 'Tap to add cover photo'}
        accessibilityState={{ busy: isUploading, disabled: isUploading }}
        disabled={isUploading}
        scaleTo={0.98}
        onPress={onPress}
        style={[styles.cover, { backgroundColor: colors.fill }]}
      >
        {url ? (
          <SmartImage source={url} style={StyleSheet.absoluteFill} />
        ) : (
          <>
            <Icon name="image" size={28} color="muted" />
            <Text variant="caption">Tap to add cover photo</Text>
          </>
        )}
        {isUploading && <ActivityIndicator color={colors.primaryInk} />}
        <View style={[styles.badge, { backgroundColor: colors.scrim }]}>
          <Icon name="camera" size={20} color="#ffffff" />
        </View>
      </PressableScale>
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  cover: {
    aspectRatio: 16 / 9,
    borderRadius: RADIUS.input,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
  },
  badge: {
    position: 'absolute',
    right: 10,
    bottom: 10,
    width: 44,
    height: 44,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.3)',
    alignItems: 'center',
    justifyContent: 'center',
  },
});

/*
 * Shows a message's photo in one of three forms: a cover that must be tapped first, a placeholder
 * for a lost photo, or the image itself with its retry and progress states. The address comes from
 * the local file as long as there is one, then from the server. Uncovering is kept in
 * revealedPhotos outside the component, whereas load failures and the remembered local file are
 * its own state.
 */
import { use, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { SmartImage } from '../../../ui/media/SmartImage';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { isPhotoLost, type ThreadMessage } from '../thread';
import { BUBBLE_INNER_RADIUS, BUBBLE_INSET } from './bubbleStyles';
import { revealedPhotos, useIsPhotoRevealed } from './revealedPhotos';
import { LongPressContext, useThreadContext } from './ThreadContext';

/**
 * Photo of a message, shown from the local file until it is uploaded. Photos of strangers are covered until
 * tapped.
 */
export function MessagePhoto({ message, from }: { message: ThreadMessage; from: string }) {
  const colors = useColors();
  // The photo is pressable and takes the touch from the bubble, so it needs the bubble's long
  // press props itself.
  const longPressProps = use(LongPressContext);
  const { me, isStranger, openPhoto } = useThreadContext();
  const isUncovered = useIsPhotoRevealed(message.id);
  // Holds the address that failed, not just a flag: when uri changes, the new address gets its own
  // attempt. Each retry raises tries, which serves as the image's key.
  const [failedPhoto, setFailedPhoto] = useState({ uri: '', tries: 0 });
  const isMine = message.sender_id === me;
  // Keep showing the local file after the upload to avoid a flash.
  const [displayedPhoto, setDisplayedPhoto] = useState({ id: message.id, uri: message.localUri });
  // Setting state during rendering makes React render again at once, so a component reused for
  // another message never shows the previous one's file.
  if (displayedPhoto.id !== message.id) setDisplayedPhoto({ id: message.id, uri: message.localUri });
  // After the upload localUri may be gone; the remembered file then still comes before media_url.
  const uri = message.localUri ?? displayedPhoto.uri ?? message.media_url ?? '';

  // Comes before the other forms, so no image is created and nothing is loaded until the tap. Own
  // photos are exempt.
  if (isStranger && !isMine && !isUncovered) {
    return (
      <PressableScale
        {...longPressProps}
        accessibilityLabel={`Photo from ${from}, covered. Show it`}
        onPress={() => revealedPhotos.set(message.id, true)}
        style={[styles.photo, styles.middle, { backgroundColor: colors.fillStrong }]}
      >
        <Icon name="eye-off" size={24} color="muted" />
        <Text variant="label">Tap to see the photo</Text>
      </PressableScale>
    );
  }

  // A plain View without handlers, so a long press here reaches the bubble around it.
  if (isPhotoLost(message)) {
    return (
      <View style={[styles.photo, styles.middle, { backgroundColor: colors.fillStrong }]}>
        <Icon name="image" size={24} color={colors.onPrimary} />
      </View>
    );
  }

  const isLost = !!uri && failedPhoto.uri === uri;
  // One button with two jobs: after a failure a tap clears the failed address and loads again,
  // otherwise it opens the photo.
  return (
    <PressableScale
      {...longPressProps}
      accessibilityLabel={isLost ? 'Photo could not be loaded. Try again' : 'Photo. Open it'}
      scaleTo={0.98}
      onPress={() =>
        isLost ? setFailedPhoto({ uri: '', tries: failedPhoto.tries + 1 }) : openPhoto(message)
      }
      style={[styles.photo, { backgroundColor: colors.fillStrong }]}
    >
      {isLost ? (
        <View style={[StyleSheet.absoluteFill, styles.middle]}>
          <Icon name="refresh-cw" size={20} color={isMine ? colors.onPrimary : 'text'} />
          <Text variant="label" color={isMine ? colors.onPrimary : 'text'}>
            Tap to load again
          </Text>
        </View>
      ) : (
        // Use the original URL: private photos must not pass an image resizing service.
        <SmartImage
          key={failedPhoto.tries}
          source={uri}
          style={StyleSheet.absoluteFill}
          onError={() => {
            // If the remembered file can't be read after the upload, it is dropped and media_url
            // takes over without an error. Only when the message's own local file or the server
            // address fails does the retry button appear.
            if (message.localUri || !displayedPhoto.uri) setFailedPhoto({ ...failedPhoto, uri });
            else setDisplayedPhoto({ id: message.id, uri: undefined });
          }}
        />
      )}
      {message.sending === 'waiting' && (
        <View style={[styles.busy, { backgroundColor: colors.scrimSoft }]}>
          <ActivityIndicator size={20} color="#ffffff" accessibilityLabel="Sending the photo" />
        </View>
      )}
    </PressableScale>
  );
}

/**
 * The busy circle is centered by its top: (160 - 44) / 2 = 58.
 */
const styles = StyleSheet.create({
  photo: {
    width: 220,
    maxWidth: '100%',
    height: 160,
    margin: BUBBLE_INSET,
    marginBottom: 0,
    borderRadius: BUBBLE_INNER_RADIUS,
    overflow: 'hidden',
  },
  middle: { alignItems: 'center', justifyContent: 'center', gap: 8 },
  busy: {
    position: 'absolute',
    top: 58,
    alignSelf: 'center',
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
});

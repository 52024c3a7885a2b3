/*
 * Shows a message's photo in one of several states: covered, lost, failed to load, or displayed
 * with an optional sending spinner. The checks run in that order, so a covered photo returns
 * before an image is mounted. The address comes from the message or from a remembered local copy,
 * and load errors either move on to the stored address or offer a retry. Whether a photo was
 * uncovered is kept by message id outside the component.
 */
import { use, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useRoles } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { SmartImage } from '../../../ui/media/SmartImage';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { isPhotoLost, type ThreadMessage } from '../thread';
import { INNER_RADIUS, INSET } from './bubbleStyles';
import { HoldContext, useScene } from './ThreadScene';
import { uncovered, useUncovered } from './uncovered';

/** A photo in its bubble: as it was picked until it is stored, and covered when a stranger sent it. */
export function Photo({ message, from }: { message: ThreadMessage; from: string }) {
  const roles = useRoles();
  const hold = use(HoldContext);
  const { me, isStranger, openPhoto } = useScene();
  const isUncovered = useUncovered(message.id);
  // Remembers the address that failed, not just a flag, so a different address counts as not
  // failed. The tries counter is the image's key: raising it from 0 to 1 mounts a new image, which
  // loads again.
  const [lost, setLost] = useState({ uri: '', tries: 0 });
  const isMine = message.sender_id === me;
  // Once stored it stays the picked one here, without a flash.
  const [picked, setPicked] = useState({ id: message.id, uri: message.localUri });
  // Resets the remembered address during render when the component is reused for another message.
  // The id check stops this from looping, and without the reset the previous message's photo would
  // show here.
  if (picked.id !== message.id) setPicked({ id: message.id, uri: message.localUri });
  // The message's own local file wins, then the remembered one, then the stored address. With none
  // of them the result is an empty string, which never counts as failed below.
  const uri = message.localUri ?? picked.uri ?? message.media_url ?? '';

  if (isStranger && !isMine && !isUncovered) {
    return (
      <PressableScale
        {...hold}
        accessibilityLabel={`Photo from ${from}, covered. Show it`}
        onPress={() => uncovered.set(message.id, true)}
        style={[styles.photo, styles.middle, { backgroundColor: roles.fillStrong }]}
      >
        <Icon name="eye-off" size={24} color="muted" />
        <Text variant="label">Tap to see the photo</Text>
      </PressableScale>
    );
  }

  if (isPhotoLost(message)) {
    return (
      <View style={[styles.photo, styles.middle, { backgroundColor: roles.fillStrong }]}>
        <Icon name="image" size={24} color={roles.onPrimary} />
      </View>
    );
  }

  const isLost = !!uri && lost.uri === uri;
  return (
    <PressableScale
      {...hold}
      accessibilityLabel={isLost ? 'Photo could not be loaded. Try again' : 'Photo. Open it'}
      scaleTo={0.98}
      onPress={() => (isLost ? setLost({ uri: '', tries: lost.tries + 1 }) : openPhoto(message))}
      style={[styles.photo, { backgroundColor: roles.fillStrong }]}
    >
      {isLost ? (
        <View style={[StyleSheet.absoluteFill, styles.middle]}>
          <Icon name="refresh-cw" size={20} color={isMine ? roles.onPrimary : 'text'} />
          <Text variant="label" color={isMine ? roles.onPrimary : 'text'}>
            Tap to load again
          </Text>
        </View>
      ) : (
        // The address itself: private photos never pass a service that resizes them.
        <SmartImage
          key={lost.tries}
          source={uri}
          style={StyleSheet.absoluteFill}
          onError={() => {
            // If the remembered file fails after localUri is gone, only that file is dropped, and
            // the next render uses media_url. If media_url fails too, picked.uri is already
            // undefined, so the address is marked as failed and the retry view appears.
            if (message.localUri || !picked.uri) setLost({ ...lost, uri });
            else setPicked({ id: message.id, uri: undefined });
          }}
        />
      )}
      {message.sending === 'waiting' && (
        <View style={[styles.busy, { backgroundColor: roles.scrimSoft }]}>
          <ActivityIndicator size={20} color="#ffffff" accessibilityLabel="Sending the photo" />
        </View>
      )}
    </PressableScale>
  );
}

/**
 * The spinner's top of 58 is (160 - 44) / 2, which centres it in the photo's height. Change it
 * together with either height.
 */
const styles = StyleSheet.create({
  photo: {
    width: 220,
    maxWidth: '100%',
    height: 160,
    margin: INSET,
    marginBottom: 0,
    borderRadius: INNER_RADIUS,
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

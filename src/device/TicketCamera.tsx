import { Camera, CameraView } from 'expo-camera';
import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { ensurePermission } from './permission';

export interface TicketCameraProps {
  /** From now on it reads. */
  onReady: () => void;
  /** Says a code as often as it is seen, several times a second. */
  onCode: (text: string) => void;
  /** Told once; the camera is off then. "NotAllowedError": the person, or the device, doesn't permit it. */
  onError: (fault: Error) => void;
}

/** For when the door opens: in a browser there may be no signal to fetch the reader. */
export const preloadQrReader = () => {};

const named = (name: string, message: string) => Object.assign(new Error(message), { name });

/** Reads QR codes for as long as it stands, and keeps the screen lit. */
export function TicketCamera({ onReady, onCode, onError }: TicketCameraProps) {
  const [isAllowed, setAllowed] = useState(false);
  const reportError = useEffectEvent(onError);
  useKeepAwake(undefined, { suppressDeactivateWarnings: true });
  useEffect(() => {
    let isUnmounted = false;
    const requestAccess = async () => {
      const { getCameraPermissionsAsync, requestCameraPermissionsAsync } = Camera;
      const isGranted = await ensurePermission(getCameraPermissionsAsync, requestCameraPermissionsAsync);
      if (isUnmounted) return;
      if (isGranted) setAllowed(true);
      else reportError(named('NotAllowedError', 'No permission'));
    };
    requestAccess().catch((error) => {
      if (!isUnmounted) reportError(error);
    });
    return () => {
      isUnmounted = true;
    };
  }, []);
  if (!isAllowed) return null;
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onCameraReady={onReady}
      onBarcodeScanned={({ data }) => onCode(data)}
      onMountError={({ message }) => onError(named('NotReadableError', message))}
      style={StyleSheet.absoluteFill}
    />
  );
}

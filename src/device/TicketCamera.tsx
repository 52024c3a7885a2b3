import { Camera, CameraView } from 'expo-camera';
import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { ensurePermission } from './permission';

export interface TicketCameraProps {
  /** Called once the camera delivers frames. */
  onReady: () => void;
  /** Called for every frame that contains a QR code, several times a second. */
  onCode: (text: string) => void;
  /**
   * Called if the camera fails, which also stops the scan. The error's name is "NotAllowedError" if the
   * permission is missing.
   */
  onError: (error: Error) => void;
}

/** Does nothing: phones have a built-in QR reader. Browsers load theirs here. */
export const preloadQrReader = () => {};

const named = (name: string, message: string) => Object.assign(new Error(message), { name });

/** Scans QR codes while mounted, and keeps the screen on. */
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

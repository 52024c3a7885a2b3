import { Camera, CameraView } from 'expo-camera';
import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { isPermitted } from './permission';

export interface TicketCameraProps {
  /** From now on it reads. */
  onReady: () => void;
  /** Says a code as often as it is seen, several times a second. */
  onText: (text: string) => void;
  /** Told once; the camera is off then. "NotAllowedError": the person, or the device, doesn't permit it. */
  onFault: (fault: Error) => void;
}

/** For when the door opens: in a browser there may be no signal to fetch the reader. */
export const prepareReader = () => {};

const named = (name: string, message: string) => Object.assign(new Error(message), { name });

/** Reads QR codes for as long as it stands, and keeps the screen lit. */
export function TicketCamera({ onReady, onText, onFault }: TicketCameraProps) {
  const [isAllowed, setAllowed] = useState(false);
  const fail = useEffectEvent(onFault);
  useKeepAwake(undefined, { suppressDeactivateWarnings: true });
  useEffect(() => {
    let isOver = false;
    const ask = async () => {
      const { getCameraPermissionsAsync, requestCameraPermissionsAsync } = Camera;
      const mayLook = await isPermitted(getCameraPermissionsAsync, requestCameraPermissionsAsync);
      if (isOver) return;
      if (mayLook) setAllowed(true);
      else fail(named('NotAllowedError', 'No permission'));
    };
    ask().catch((fault) => {
      if (!isOver) fail(fault);
    });
    return () => {
      isOver = true;
    };
  }, []);
  if (!isAllowed) return null;
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onCameraReady={onReady}
      onBarcodeScanned={({ data }) => onText(data)}
      onMountError={({ message }) => onFault(named('NotReadableError', message))}
      style={StyleSheet.absoluteFill}
    />
  );
}

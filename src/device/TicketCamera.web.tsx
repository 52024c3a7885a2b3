import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useRef } from 'react';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm';
import type { TicketCameraProps } from './TicketCamera';

const DETECTOR_OPTIONS = { formats: ['qr_code' as const] };
/** 1920 px are enough to read a ticket at arm's length. */
const CAMERA_CONSTRAINTS = { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } };
/** Pause between two scans, so that the page stays responsive. */
const SCAN_INTERVAL_MS = 100;

/** Delay before the first retry of loading ZXing. It doubles after each failure. */
const RETRY_DELAY_MS = 5000;

type QrReader = Pick<InstanceType<typeof import('barcode-detector/ponyfill').BarcodeDetector>, 'detect'>;

let qrReader: Promise<QrReader> | undefined;

/** Returns the browser's own QR reader, or a small one that loads quickly on slow connections. */
async function createQrReader(): Promise<QrReader> {
  const { BarcodeDetector: NativeDetector } = globalThis as Partial<
    typeof import('barcode-detector/ponyfill')
  >;
  if (NativeDetector && (await NativeDetector.getSupportedFormats()).includes('qr_code'))
    return new NativeDetector(DETECTOR_OPTIONS);
  const { BarcodeDetector } = await import('qr/decode.js');
  void upgradeQrReader(RETRY_DELAY_MS);
  return new BarcodeDetector(DETECTOR_OPTIONS);
}

/**
 * Replaces the small reader with ZXing as soon as it has loaded. ZXing is much larger, but reads codes in the
 * dark and at an angle.
 */
async function upgradeQrReader(retryDelay: number) {
  try {
    const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
    // Set this before creating the first detector, which would otherwise load its WASM file from a CDN.
    await prepareZXingModule({ overrides: { locateFile: () => readerFile }, fireImmediately: true });
    qrReader = Promise.resolve(new BarcodeDetector(DETECTOR_OPTIONS));
  } catch {
    setTimeout(upgradeQrReader, retryDelay, 2 * retryDelay);
  }
}

function getQrReader() {
  qrReader ??= createQrReader().catch((error) => {
    qrReader = undefined;
    throw error;
  });
  return qrReader;
}

/** Loads the QR reader before check-in starts, since the venue may have no signal later. */
export const preloadQrReader = () => void getQrReader().catch(() => {});

/**
 * Returns the texts of the QR codes in the video's visible centre square. Scanning only this part halves the
 * work.
 */
async function detectCodes(video: HTMLVideoElement, detector: QrReader) {
  const { videoWidth: width, videoHeight: height } = video;
  const side = Math.min(width, height);
  const square = await createImageBitmap(video, (width - side) / 2, (height - side) / 2, side, side);
  const codes = await detector.detect(square);
  square.close();
  return codes.map(({ rawValue }) => rawValue);
}

/** Scans QR codes while mounted, and keeps the screen on. */
export function TicketCamera({ onReady, onCode, onError }: TicketCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  const reportReady = useEffectEvent(onReady);
  const reportCode = useEffectEvent(onCode);
  const reportError = useEffectEvent(onError);
  useKeepAwake(undefined, { suppressDeactivateWarnings: true });
  useEffect(() => {
    const picture = video.current!;
    let stream: MediaStream | undefined;
    let isStopped = false;
    const stop = () => {
      isStopped = true;
      for (const track of stream?.getTracks() ?? []) track.stop();
    };
    const scan = async () => {
      const readerLoading = getQrReader();
      readerLoading.catch(() => {});
      stream = await navigator.mediaDevices.getUserMedia({ video: CAMERA_CONSTRAINTS });
      // The component was unmounted while the browser still asked for permission.
      if (isStopped) return stop();
      picture.srcObject = stream;
      await picture.play();
      await readerLoading;
      if (!isStopped) reportReady();
      while (!isStopped) {
        for (const text of await detectCodes(picture, await getQrReader())) if (!isStopped) reportCode(text);
        await new Promise((resolve) => setTimeout(resolve, SCAN_INTERVAL_MS));
      }
    };
    scan().catch((error) => {
      if (!isStopped) reportError(error);
      stop();
    });
    return stop;
  }, []);
  return (
    <video
      ref={video}
      muted
      playsInline
      aria-hidden
      style={{ position: 'absolute', width: '100%', height: '100%', objectFit: 'cover' }}
    />
  );
}

import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useRef } from 'react';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm';
import type { TicketCameraProps } from './TicketCamera';

const DETECTOR_OPTIONS = { formats: ['qr_code' as const] };
/** At this width a ticket is read from an arm's length. */
const CAMERA_CONSTRAINTS = { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } };
/** Between two looks the page answers the finger. */
const SCAN_INTERVAL_MS = 100;

/** What does not come is asked for again, less and less often. */
const RETRY_DELAY_MS = 5000;

type QrReader = Pick<InstanceType<typeof import('barcode-detector/ponyfill').BarcodeDetector>, 'detect'>;

let qrReader: Promise<QrReader> | undefined;

/** The browser's own reader, or where it has none a small one, which is there soon on a slow line too. */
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

/** Takes over once it is there: it is many times as large, and reads in the dark and from the side as well. */
async function upgradeQrReader(retryDelay: number) {
  try {
    const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
    // Before the first reader is made: that one would fetch its file from a foreign address.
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

/** For when the door opens: there may be no signal to fetch it later. */
export const preloadQrReader = () => void getQrReader().catch(() => {});

/** What the square view shows is enough, and half the work. */
async function detectCodes(video: HTMLVideoElement, detector: QrReader) {
  const { videoWidth: width, videoHeight: height } = video;
  const side = Math.min(width, height);
  const square = await createImageBitmap(video, (width - side) / 2, (height - side) / 2, side, side);
  const codes = await detector.detect(square);
  square.close();
  return codes.map(({ rawValue }) => rawValue);
}

/** Reads QR codes for as long as it stands, and keeps the screen lit. */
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
      // Closed while the browser still asked for permission.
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

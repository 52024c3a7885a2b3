import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useRef } from 'react';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm';
import type { TicketCameraProps } from './TicketCamera';

const QR = { formats: ['qr_code' as const] };
/** At this width a ticket is read from an arm's length. */
const WIDE = { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } };
/** Between two looks the page answers the finger. */
const PAUSE_MS = 100;

/** What does not come is asked for again, less and less often. */
const AGAIN_MS = 5000;

type Reader = Pick<InstanceType<typeof import('barcode-detector/ponyfill').BarcodeDetector>, 'detect'>;

let reader: Promise<Reader> | undefined;

/** The browser's own reader, or where it has none a small one, which is there soon on a slow line too. */
async function openReader(): Promise<Reader> {
  const { BarcodeDetector: Own } = globalThis as Partial<typeof import('barcode-detector/ponyfill')>;
  if (Own && (await Own.getSupportedFormats()).includes('qr_code')) return new Own(QR);
  const { BarcodeDetector } = await import('qr/decode.js');
  void fetchBetter(AGAIN_MS);
  return new BarcodeDetector(QR);
}

/** Takes over once it is there: it is many times as large, and reads in the dark and from the side as well. */
async function fetchBetter(rest: number) {
  try {
    const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
    // Before the first reader is made: that one would fetch its file from a foreign address.
    await prepareZXingModule({ overrides: { locateFile: () => readerFile }, fireImmediately: true });
    reader = Promise.resolve(new BarcodeDetector(QR));
  } catch {
    setTimeout(fetchBetter, rest, 2 * rest);
  }
}

function fetchReader() {
  reader ??= openReader().catch((fault) => {
    reader = undefined;
    throw fault;
  });
  return reader;
}

/** For when the door opens: there may be no signal to fetch it later. */
export const prepareReader = () => void fetchReader().catch(() => {});

/** What the square view shows is enough, and half the work. */
async function look(picture: HTMLVideoElement, eye: Reader) {
  const { videoWidth: width, videoHeight: height } = picture;
  const side = Math.min(width, height);
  const square = await createImageBitmap(picture, (width - side) / 2, (height - side) / 2, side, side);
  const codes = await eye.detect(square);
  square.close();
  return codes.map(({ rawValue }) => rawValue);
}

/** Reads QR codes for as long as it stands, and keeps the screen lit. */
export function TicketCamera({ onReady, onText, onFault }: TicketCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  const begin = useEffectEvent(onReady);
  const say = useEffectEvent(onText);
  const fail = useEffectEvent(onFault);
  useKeepAwake(undefined, { suppressDeactivateWarnings: true });
  useEffect(() => {
    const picture = video.current!;
    let stream: MediaStream | undefined;
    let isOver = false;
    const end = () => {
      isOver = true;
      for (const track of stream?.getTracks() ?? []) track.stop();
    };
    const run = async () => {
      const opening = fetchReader();
      opening.catch(() => {});
      stream = await navigator.mediaDevices.getUserMedia({ video: WIDE });
      // Closed while the browser still asked for permission.
      if (isOver) return end();
      picture.srcObject = stream;
      await picture.play();
      await opening;
      if (!isOver) begin();
      while (!isOver) {
        for (const text of await look(picture, await fetchReader())) if (!isOver) say(text);
        await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
      }
    };
    run().catch((fault) => {
      if (!isOver) fail(fault);
      end();
    });
    return end;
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

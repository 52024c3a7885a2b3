import QRCode from 'react-native-qrcode-svg';

interface QrCodeProps {
  text: string;
  size: number;
  /**
   * Error correction: "L" for screens, because its larger cells can be scanned from further away; "H" for
   * print.
   */
  correction?: 'L' | 'H';
}

export default function QrCode({ text, size, correction = 'L' }: QrCodeProps) {
  return <QRCode value={text} size={size} ecl={correction} color="#000000" backgroundColor="#ffffff" />;
}

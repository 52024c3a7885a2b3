import QRCode from 'react-native-qrcode-svg';

interface QrCodeProps {
  text: string;
  size: number;
  /** How much may be covered or dirty: "L" for a clean screen, whose larger cells are read from further away. */
  correction?: 'L' | 'H';
}

export default function QrCode({ text, size, correction = 'L' }: QrCodeProps) {
  return <QRCode value={text} size={size} ecl={correction} color="#000000" backgroundColor="#ffffff" />;
}

import QRCode from 'react-native-qrcode-svg';

/** Little error correction: a clean screen needs none, and larger cells are read from further away. */
export default function QrCode({ text, size }: { text: string; size: number }) {
  return <QRCode value={text} size={size} ecl="L" color="#000000" backgroundColor="#ffffff" />;
}

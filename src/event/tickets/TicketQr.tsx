import { lazy, Suspense, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { TicketAnswer } from '../../data/events/ticketCode';
import { TicketManager } from '../../data/events/ticketManager';
import { useAuth } from '../../shell/session/useAuth';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { holderName } from './ticketText';

const loadQrCode = () => import('./QrCode');
const QrCode = lazy(loadQrCode);

/** Fetches what draws the codes before one is there. */
export const prepareQrCode = () => void loadQrCode().catch(() => {});

type TicketQrProps = {
  /** Undefined until it is known. */
  answer: TicketAnswer | undefined;
  size: number;
  /** What it is, for those who do not see it. */
  label: string;
};

/** The code that the door scans, black on white in every theme. */
export function TicketQr({ answer, size, label }: TicketQrProps) {
  const { user } = useAuth();
  const [text, setText] = useState<string | null>(null);
  useEffect(() => {
    if (!answer) return;
    let isOver = false;
    void TicketManager.getTicketText(answer).then((read) => isOver || setText(read));
    return () => {
      isOver = true;
    };
  }, [answer?.id]);

  const waiting = <ActivityIndicator color="#000000" />;
  return (
    <View
      role="img"
      aria-label={`${label}, ${holderName(user)}`}
      aria-busy={!text}
      style={[styles.frame, { padding: Math.round(size / 10) }]}
    >
      <View style={[styles.code, { width: size, height: size }]}>
        <ErrorBoundary label="Your ticket" inline>
          <Suspense fallback={waiting}>{text ? <QrCode text={text} size={size} /> : waiting}</Suspense>
        </ErrorBoundary>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { backgroundColor: '#ffffff', borderRadius: 14 },
  code: { alignItems: 'center', justifyContent: 'center' },
});

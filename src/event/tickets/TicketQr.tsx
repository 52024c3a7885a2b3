import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useLatest } from '../../core/hooks/useLatest';
import type { SavedTicket } from '../../data/events/door/offlineTickets';
import { TicketManager } from '../../data/events/door/ticketManager';
import { eventStore } from '../../eventkit/eventStore';
import { useAuth } from '../../shell/session/useAuth';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { IconButton } from '../../ui/IconButton';
import { useLazyComponent } from '../../ui/lazyComponent';
import { ticketHolderName } from './ticketText';

const loadQrCode = () => import('../../ui/QrCode');

type TicketQrProps = {
  /** Undefined while loading. */
  ticket: SavedTicket | undefined;
  size: number;
  /** Label for screen readers. */
  label: string;
};

/** Shows the QR code that is scanned at the door, black on white in every theme. */
export function TicketQr({ ticket, size, label }: TicketQrProps) {
  const holder = ticketHolderName(useAuth());
  const { Part: QrCode } = useLazyComponent(loadQrCode);
  // Undefined while loading, null if the request failed.
  const [text, setText] = useState<string | null>();
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    setText(undefined);
    const readAt = ticket && eventStore.readAt(ticket.event.id);
    const read = ticket && (await TicketManager.getTicketText({ ...ticket, readAt }));
    if (isLatest()) setText(read);
  };
  const onTicket = useEffectEvent(load);
  useEffect(() => void onTicket(), [ticket?.rsvp.id]);

  const spinner = <ActivityIndicator color="#000000" />;
  return (
    <View
      role="img"
      aria-label={`${label}, ${holder}`}
      aria-busy={text === undefined || (!!text && !QrCode)}
      style={[styles.frame, { padding: Math.round(size / 10) }]}
    >
      <View style={[styles.code, { width: size, height: size }]}>
        <ErrorBoundary label="Your ticket" inline>
          {text === null ? (
            <IconButton
              icon="refresh-cw"
              label="Load your ticket again"
              color="#000000"
              onPress={() => void load()}
            />
          ) : QrCode && text ? (
            <QrCode text={text} size={size} />
          ) : (
            spinner
          )}
        </ErrorBoundary>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { backgroundColor: '#ffffff', borderRadius: 14 },
  code: { alignItems: 'center', justifyContent: 'center' },
});

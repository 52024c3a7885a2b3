/*
 * Catches errors thrown while its children render and shows a message with a retry in their place.
 * React first calls `getDerivedStateFromError` to switch to the fallback, then
 * `componentDidCatch`, which stores the component stack and reports the error. A retry or a new
 * `resetKey` clears the error and renders the children again.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { report } from '../core/backend/report';
import { maskSecrets, messageOf } from '../core/text/mask';
import { useColors } from '../theme';
import { ErrorState } from './ErrorState';
import { InlineError } from './InlineError';
import { Text } from './Text';

export type ErrorBoundaryProps = {
  /** Name of the content in the error message: "Settings". */
  label?: string;
  /** Identifies the content. A new value clears the error, because lists reuse rows for other entries. */
  resetKey?: unknown;
  /** Colour of the retry button. */
  primary?: string;
  /**
   * Chooses the compact message, which shows no component stack and does not use `primary`.
   */
  inline?: boolean;
  /** Wraps the error message, for content that would have rendered its own frame. */
  wrapContent?: (fallback: ReactNode) => ReactNode;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/**
 * `componentStack` is set later than the other two fields, so the fallback has to render without
 * it.
 */
type State = { hasError: boolean; error?: unknown; componentStack?: string };

/** Limits a render error to this part of the screen. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, State> {
  state: State = { hasError: false };

  /**
   * Runs during rendering, so it must have no side effects. Logging belongs in
   * `componentDidCatch`.
   */
  static getDerivedStateFromError = (error: unknown): State => ({ hasError: true, error });

  componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    const label = this.props.label || 'unknown';
    const stack = componentStack ?? undefined;
    // Causes a second render of the fallback, now with the stack.
    this.setState({ componentStack: stack });
    console.error('[ErrorBoundary] Caught in:', label);
    console.error(maskSecrets(messageOf(error)));
    console.error('[ComponentStack]', maskSecrets(stack ?? ''));
    // Loaded only when an error occurs. The empty second handler keeps a failed import from
    // becoming an unhandled rejection, and the report below does not wait for it.
    import('../core/backend/security').then(
      ({ SecurityService }) =>
        SecurityService.logSecurityEvent(null, 'UI_CRASH', { label, message: messageOf(error) }),
      () => {},
    );
    report(`UI:${label}`, error);
  }

  componentDidUpdate({ resetKey }: ErrorBoundaryProps) {
    // Comparing the keys is essential: if each update cleared the error, children that keep
    // failing would be retried in a loop.
    if (this.state.hasError && resetKey !== this.props.resetKey) this.retry();
  }

  /**
   * An arrow function, so `this` stays bound when it is passed on as `onRetry`. Children that
   * throw again bring the fallback back.
   */
  retry = () => this.setState({ hasError: false, error: undefined });

  render() {
    const { hasError, error, componentStack } = this.state;
    if (!hasError) return this.props.children;
    const {
      label = 'This section',
      inline,
      wrapContent = (fallback) => fallback,
      style,
      primary,
    } = this.props;
    // Masked because the text is shown on the screen, in both layouts.
    const message = maskSecrets(messageOf(error));
    if (inline) {
      return wrapContent(
        <InlineError title={`${label} unavailable`} detail={message} onRetry={this.retry} style={style} />,
      );
    }
    return wrapContent(
      <ErrorState title={`${label} hit a snag`} onRetry={this.retry} retryColor={primary} style={style}>
        <ErrorDetails message={message} stack={componentStack} />
      </ErrorState>,
    );
  }
}

/**
 * The stack is missing on the fallback's first render, and long ones are cut after 8 lines.
 */
function ErrorDetails({ message, stack }: { message: string; stack?: string }) {
  const colors = useColors();
  return (
    <>
      <Text variant="small" color={colors.ink(colors.warning)} center selectable style={{ marginTop: 10 }}>
        {message}
      </Text>
      {!!stack && (
        <Text variant="tab" selectable numberOfLines={8} center style={{ marginTop: 10 }}>
          {stack.trim()}
        </Text>
      )}
    </>
  );
}

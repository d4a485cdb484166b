import { Component, type ErrorInfo, type ReactNode } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { RetryIcon } from '@/ui/icons';
import { Button } from './Button';

interface ErrorBoundaryProps {
  children: ReactNode;
  /** Renders instead of the built-in view. */
  fallback?: (error: Error, reset: () => void) => ReactNode;
  /** What is shown here. Once it is another one, it may go well. */
  subject?: unknown;
}

/** A part of the app did not get through a broken line. Each browser has its own words for that. */
export const lacksCode = ({ message }: Error) =>
  /dynamically imported module|module script failed|preload CSS/i.test(message);

function FailedView({ error, reset }: { error: Error; reset: () => void }) {
  useLanguage();
  const isMissing = lacksCode(error);
  return (
    <div role="alert" className="empty-state">
      <h2 className="font-semibold text-lg">
        {isMissing ? translate('This page could not be loaded') : translate('Something went wrong')}
      </h2>
      <p className="max-w-96 text-muted">
        {isMissing
          ? translate('Check your connection and try again. You stay signed in.')
          : translate(
              'An unexpected error interrupted this view. You can retry without losing your session.',
            )}
      </p>
      {!isMissing && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard
        <pre tabIndex={0} dir="ltr" className="error-message">
          {error.message}
        </pre>
      )}
      <Button className="mt-3" leftIcon={<RetryIcon />} onClick={reset}>
        {translate('Try again')}
      </Button>
    </div>
  );
}

export class ErrorBoundary extends Component<ErrorBoundaryProps, { error: Error | null }> {
  override state: { error: Error | null } = { error: null };

  // Anything may be thrown; the view relies on a message.
  static getDerivedStateFromError(thrown: unknown) {
    return { error: thrown instanceof Error ? thrown : new Error(String(thrown)) };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    console.error('[ErrorBoundary]', error, info.componentStack);
  }

  override componentDidUpdate(before: ErrorBoundaryProps, { error }: { error: Error | null }) {
    if (error !== null && before.subject !== this.props.subject) this.setState({ error: null });
  }

  reset = () => {
    const { error } = this.state;
    // React never asks again for what has failed to load.
    if (error !== null && lacksCode(error) && navigator.onLine) location.reload();
    else this.setState({ error: null });
  };

  override render() {
    const { error } = this.state;
    if (error === null) return this.props.children;
    return (
      this.props.fallback?.(error, this.reset) ?? <FailedView error={error} reset={this.reset} />
    );
  }
}

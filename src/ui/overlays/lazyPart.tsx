import { type ComponentType, type FunctionComponent, lazy, useState } from 'react';
import { needPersianPart, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { ErrorBoundary } from '@/ui/controls/ErrorBoundary';
import { loadPatiently } from '@/ui/controls/loadPatiently';
import { RetryIcon } from '@/ui/icons';
import { useWhenConnected } from '@/ui/useWhenConnected';
import { toast } from './toast';

class PartLoadError extends Error {
  override readonly name = 'PartLoadError';
}

const tell = () =>
  toast.error('This page could not be loaded', 'Check your connection and try again.');

function PartFailed({ onRetry }: { onRetry: () => Promise<void> }) {
  useLanguage();
  const [isBusy, setBusy] = useState(false);
  return (
    <p role="alert" className="part-failed">
      {translate('This page could not be loaded')}
      <Button
        size="sm"
        variant="secondary"
        leftIcon={<RetryIcon />}
        loading={isBusy}
        onClick={() => {
          setBusy(true);
          void onRetry();
        }}
      >
        {translate('Try again')}
      </Button>
    </p>
  );
}

/** Nobody has asked for it, so nobody is told: it comes with the next connection. */
function PartLeftOut({ onConnected }: { onConnected: () => void }) {
  useWhenConnected(true, onConnected);
  return null;
}

/** What is shown of a part at the moment, and the way to another try. */
interface Source<Props> {
  View: ComponentType<Props>;
  isAskedFor: boolean;
  /** React never asks again for what has failed. */
  renew: () => void;
  retry: () => Promise<void>;
}

interface PlaceProps<Props> {
  source: Source<Props>;
  values: Props;
}

/** Keeps the view with which it began: another one would begin anew. */
function Current<Props extends object>({ source, values }: PlaceProps<Props>) {
  const [View] = useState(() => source.View);
  return <View {...values} />;
}

function Place<Props extends object>({ source, values }: PlaceProps<Props>) {
  return (
    <ErrorBoundary
      fallback={(error, reset) => {
        if (!(error instanceof PartLoadError)) throw error;
        if (source.isAskedFor) return <PartFailed onRetry={() => source.retry().then(reset)} />;
        const begin = () => {
          source.renew();
          reset();
        };
        return <PartLeftOut onConnected={begin} />;
      }}
    >
      <Current source={source} values={values} />
    </ErrorBoundary>
  );
}

/**
 * A part of a screen whose code is fetched when it is first shown. The screen around it stays, whatever becomes of that:
 * without a connection the part comes later, and where it does not come at all, its own place says so. What nobody has
 * asked for is left out until the next connection.
 */
export function lazyPart<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  isAskedFor = true,
): FunctionComponent<Props> & { preload: () => Promise<void> } {
  const create = () =>
    lazy(async () => {
      try {
        // Right after a start, the Persian texts of such parts are still on their way.
        const texts = needPersianPart('screens');
        const part = await loadPatiently(load, isAskedFor ? tell : undefined);
        await texts;
        return part;
      } catch (error) {
        throw new PartLoadError('A part of the page could not be loaded', { cause: error });
      }
    }) as ComponentType<Props>;
  const source: Source<Props> = {
    View: create(),
    isAskedFor,
    renew() {
      source.View = create();
    },
    async retry() {
      try {
        await load();
      } catch {
        // After a release the old file is gone from the server, and some browsers never ask again for one that failed.
        if (navigator.onLine) location.reload();
      }
      source.renew();
    },
  };
  return Object.assign((props: Props) => <Place source={source} values={props} />, {
    /** Once this has settled, the part shows at once: React would hold it back after a fallback. */
    async preload() {
      try {
        const [part] = await Promise.all([load(), needPersianPart('screens')]);
        source.View = part.default;
      } catch {
        // It comes when somebody asks for it.
      }
    },
  });
}

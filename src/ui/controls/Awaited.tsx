import type { UseQueryResult } from '@tanstack/react-query';
import { describeError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';

/** Stands where an answer of the server will be, and asks again when it could not be read. */
export function Awaited(reading: UseQueryResult) {
  const { isFetching, refetch } = reading;
  const error = readFailure(reading);
  if (error === null || isFetching) return <Spinner className="mx-auto my-2" size={24} />;
  return (
    <div className="grid justify-items-start gap-2">
      <p className="text-muted">{describeError(error)}</p>
      <Button variant="secondary" onClick={() => refetch()}>
        {translate('Try again')}
      </Button>
    </div>
  );
}

import type { UseQueryResult } from '@tanstack/react-query';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';

/** Stands where an answer of the server will be, and asks again when it could not be read. */
export function Awaited({
  isError,
  isFetching,
  refetch,
}: Pick<UseQueryResult, 'isError' | 'isFetching' | 'refetch'>) {
  if (!isError || isFetching) return <Spinner className="mx-auto my-2" size={24} />;
  return (
    <Button variant="secondary" className="justify-self-start" onClick={() => refetch()}>
      {translate('Try again')}
    </Button>
  );
}

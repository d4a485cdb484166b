/*
 * Takes the place of a board that could not be loaded, explains the error and offers another
 * attempt or the way back to the boards.
 */
import { useNavigate } from 'react-router';
import { isApiError } from '@/api/errors';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';

interface BoardUnavailableProps {
  error: unknown;
  onRetry: () => void;
}

export function BoardUnavailable({ error, onRetry }: BoardUnavailableProps) {
  useLanguage();
  const navigate = useNavigate();
  // Only an API error with status 404 counts as gone. Anything else, say a status of 500 or a
  // failed request, gets the advice about the connection.
  const isGone = isApiError(error) && error.status === 404;
  // Going back replaces the history entry, so the browser's back button does not lead to this
  // board again.
  return (
    <div className="empty-state" role="alert">
      <h1 className="font-semibold text-lg">{translate('Board unavailable')}</h1>
      <p className="max-w-80 text-muted">
        {isGone
          ? translate('This board does not exist or you no longer have access.')
          : translate('Check your connection and try again.')}
      </p>
      <div className="mt-3 flex flex-wrap justify-center gap-2">
        <Button onClick={onRetry}>{translate('Try again')}</Button>
        <Button variant="secondary" onClick={() => navigate('/chat/boards', { replace: true })}>
          {translate('Back to boards')}
        </Button>
      </div>
    </div>
  );
}

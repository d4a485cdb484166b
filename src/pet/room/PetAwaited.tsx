/*
 * Stands in for the pet's page while there is no pet to show. It keeps the way back to the chats
 * and the main navigation, and between them shows either a loading state or, once isLate is set,
 * an explanation with a button to try again. It holds no timer and fetches nothing: the parent
 * decides when waiting is late and what a retry does.
 */
import './petHeader.css';
import { useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { BackIcon, PetIcon } from '@/ui/icons';

interface PetAwaitedProps {
  /** Without a connection it may take a while. */
  isLate: boolean;
  /**
   * Reachable while isLate is true, since the loading state has no button.
   */
  onRetry: () => void;
}

/** The home of the pet on a device that it has not reached yet. */
export function PetAwaited({ isLate, onRetry }: PetAwaitedProps) {
  useLanguage();
  const navigate = useNavigate();
  return (
    <>
      <header className="screen-bar pet-bar">
        <IconButton
          size="lg"
          label={translate('Back to chats')}
          onClick={() => navigate('/chat', { replace: true })}
        >
          <BackIcon />
        </IconButton>
        <h1 className="screen-title">{translate('Zubi')}</h1>
      </header>
      {isLate ? (
        <EmptyState
          role="status"
          className="flex-1 content-center"
          icon={<PetIcon size={26} />}
          title={translate('Your pet comes with the connection')}
          description={translate('It is safe, and has not reached this device yet.')}
          action={<Button onClick={onRetry}>{translate('Try again')}</Button>}
        />
      ) : (
        <RouteFallback label={translate('Loading…')} />
      )}
      <MainNavDock active="zubi" />
    </>
  );
}

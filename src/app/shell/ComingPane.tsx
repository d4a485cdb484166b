/*
 * Sets a `ComingScreen` into the conversation pane, under a bar with a back button that is hidden
 * from the `lg` width on.
 */
import { useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { BackIcon } from '@/ui/icons';
import { ComingScreen, type ComingScreenProps } from './ComingScreen';

/** The place of a screen that is still to come, beside the list of conversations. */
export function ComingPane(place: ComingScreenProps) {
  useLanguage();
  // Back leads to `/chat` itself, not one step back in the history, so it also works where the
  // page was opened by its address.
  const navigate = useNavigate();
  return (
    <>
      <header className="screen-bar lg:hidden">
        <IconButton label={translate('Back')} onClick={() => navigate('/chat')}>
          <BackIcon />
        </IconButton>
      </header>
      <div className="flex min-h-0 flex-1 flex-col items-center justify-center overflow-y-auto pb-safe">
        <div>
          <ComingScreen {...place} />
        </div>
      </div>
    </>
  );
}

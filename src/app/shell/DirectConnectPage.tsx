import { useNavigate } from 'react-router';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { WifiIcon } from '@/ui/icons';
import { ComingScreen } from './ComingScreen';

export function DirectConnectPage() {
  useLanguage();
  const navigate = useNavigate();
  return (
    <main className="app-viewport flex flex-col items-center justify-center bg-canvas pb-10">
      <div>
        <ComingScreen Icon={WifiIcon} title={text('Direct Connect is on its way')} />
      </div>
      <Button variant="secondary" onClick={() => navigate('/login')}>
        {translate('Back to sign in')}
      </Button>
    </main>
  );
}

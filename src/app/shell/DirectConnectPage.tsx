import { useNavigate } from 'react-router';
import { DirectConnectModal } from '@/calls/direct/screen/DirectConnectModal';

/** For people without an account, or without a network to sign in over. */
export function DirectConnectPage() {
  const navigate = useNavigate();
  return (
    <main className="app-viewport">
      <DirectConnectModal open onClose={() => navigate('/login')} />
    </main>
  );
}

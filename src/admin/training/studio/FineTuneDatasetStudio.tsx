import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { TrainingStudio } from './TrainingStudio';

/** Where staff make examples for an AI of what they have written themselves. */
export function FineTuneDatasetStudio() {
  useLanguage();
  const userId = useAuthStore(({ user }) => user?.id);
  const role = useAuthStore(({ user }) => user?.platformRole);
  if (role === 'owner' || role === 'admin') return <TrainingStudio key={userId} />;
  return (
    <p role="alert" className="set-card">
      {translate('Training Studio is available to administrators only.')}
    </p>
  );
}

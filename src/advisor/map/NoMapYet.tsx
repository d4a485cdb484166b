/*
 * Fills the place of the map while there is none: a spinner with progress during building,
 * otherwise an explanation and a button to try again. After a failure that is no selection
 * problem, only the icon and the button remain.
 */
import { isSelectionProblem } from '@/advisor/memory/sources/selectionProblems';
import type { MemoryMapStatus } from '@/advisor/memory/useMemoryMap';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { MeshIcon } from '@/ui/icons';

/**
 * {0} and {1} stand for the conversations read and their total. The idle texts have no such
 * places, so the numbers passed along do nothing there.
 */
const explanations = {
  simple: {
    building: 'Reading {0}/{1} conversations',
    idle: 'Choose a conversation in Memory & preferences.',
  },
  full: {
    building:
      'Reading authorized conversations {0}/{1}. The map saves securely on this device as soon as it is ready.',
    idle: 'Osmire builds this map automatically from the conversations you allow. Choose a conversation scope in Memory & preferences if none is available.',
  },
};

interface NoMapYetProps {
  status: Pick<MemoryMapStatus, 'building' | 'progress' | 'error'>;
  onRefresh: () => void;
}

export function NoMapYet({ status, onRefresh }: NoMapYetProps) {
  useLanguage();
  // An error counts only when nothing is being built, so an old one does not hide the progress of
  // a new attempt.
  const { building, progress, error } = status;
  // Why stands above. A choice of conversations helps against the other problems, and the explanation says where.
  const hasFailed = !building && error !== '' && !isSelectionProblem(error);
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // Without progress both are 0, and an unknown total is drawn as dots: "Reading 0/…
  // conversations".
  const { done = 0, total = 0 } = progress ?? {};
  const explanation = explanations[isSimple ? 'simple' : 'full'][building ? 'building' : 'idle'];
  return (
    <div className="empty-state">
      <span className="empty-state-icon" aria-hidden="true">
        {building ? <Spinner size={26} /> : <MeshIcon size={28} />}
      </span>
      {!hasFailed && (
        <>
          <h3 className="font-semibold text-lg">
            {translate(building ? 'Connecting your memories' : 'Your memory is ready to grow')}
          </h3>
          <p className="max-w-100 text-muted">
            {translate(explanation, [formatNumber(done), total > 0 ? formatNumber(total) : '…'])}
          </p>
        </>
      )}
      {!building && (
        <Button className="mt-3" onClick={onRefresh}>
          {translate('Retry sync')}
        </Button>
      )}
    </div>
  );
}

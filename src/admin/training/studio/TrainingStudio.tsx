import './studio.css';
import { useId, useState } from 'react';
import { AllChatsDatasetBuilder } from '@/admin/training/AllChatsDatasetBuilder';
import { getTrainingCapabilities } from '@/admin/training/trainingApi';
import { useAnswer } from '@/admin/useAnswer';
import type { TrainingRecord } from '@/contract/training';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useBusy } from '@/page/useBusy';
import { ConversationStep } from './ConversationStep';
import { ReviewStep } from './review/ReviewStep';
import { useTrainingRecords } from './review/useTrainingRecords';
import { HostedTrainingPanel } from './runs/HostedTrainingPanel';
import { LocalTrainingPanel } from './runs/LocalTrainingPanel';
import { ServiceStatus } from './ServiceStatus';
import { StudioHead } from './StudioHead';
import { UseStep } from './UseStep';
import { useActions } from './useActions';

export function TrainingStudio() {
  useLanguage();
  // All of it is lost when the page loads anew.
  useBusy('training-studio', true);
  const id = useId();
  const stepIds = [1, 2, 3].map((number) => `${id}-${number}`) as [string, string, string];
  const { data: capabilities } = useAnswer('capabilities', getTrainingCapabilities);
  const list = useTrainingRecords();
  const [selection, setSelection] = useState<readonly TrainingRecord['id'][]>([]);
  // What they say stands where they were begun; only one runs at a time.
  const reviewing = useActions();
  const using = useActions();
  const isBusy = reviewing.isBusy || using.isBusy;

  const reload = () => void list.load().catch(() => undefined);
  const countOf = (status: TrainingRecord['review_status']) =>
    list.records.filter((record) => record.review_status === status).length;
  const counts = [
    [translate('Examples shown'), list.records.length],
    [translate('Awaiting review'), countOf('pending')],
    [translate('Approved'), countOf('approved')],
    [translate('Selected to use'), selection.length],
  ] as const;

  return (
    <div className="train">
      <StudioHead stepIds={stepIds} />
      <ServiceStatus capabilities={capabilities} />
      <AllChatsDatasetBuilder
        capabilities={capabilities}
        onCreated={() =>
          list.load().catch(() => reviewing.say(translate('Could not refresh examples.')))
        }
      />
      <dl className="train-counts">
        {counts.map(([label, count]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{formatNumber(count)}</dd>
          </div>
        ))}
      </dl>
      <ConversationStep
        id={stepIds[0]}
        onCreated={reload}
        onWithdrawn={() => {
          // Some of them are gone, and no card is left to take them out.
          setSelection([]);
          reload();
        }}
      />
      <ReviewStep
        id={stepIds[1]}
        list={list}
        selection={selection}
        onSelect={setSelection}
        actions={reviewing}
        isBusy={isBusy}
      />
      <UseStep
        id={stepIds[2]}
        list={list}
        selection={selection}
        onSelect={setSelection}
        actions={using}
        isBusy={isBusy}
      >
        <LocalTrainingPanel selection={selection} capabilities={capabilities} />
        {capabilities && <HostedTrainingPanel selection={selection} capabilities={capabilities} />}
      </UseStep>
    </div>
  );
}

/*
 * Lets staff gather approved examples and download them, with the ways to train passed in as
 * children. The selection belongs to the parent and holds ids only, so it can reach beyond the
 * records that the list has loaded. Selecting everything and downloading both run through the
 * shared actions, whose status text is shown above the download box.
 */
import { type ReactNode, useState } from 'react';
import { exportTrainingDataset } from '@/admin/training/exportTrainingDataset';
import type { DatasetFormat, TrainingRecord } from '@/contract/training';
import { text } from '@/i18n/text';
import { plural, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { DownloadIcon } from '@/ui/icons';
import { findAllApproved } from './findAllApproved';
import type { TrainingRecords } from './review/useTrainingRecords';
import { StudioStep } from './StudioStep';
import { describeSelection } from './studioTexts';
import type { Actions } from './useActions';

/**
 * The keys are the values handed to the export, and their order is the order of the menu. The
 * Record type makes the compiler ask for a label as soon as DatasetFormat gains a member.
 */
const formats: Readonly<Record<DatasetFormat, string>> = {
  chatml: text('Standard training file (recommended)'),
  canonical: text('Osmire archive with provenance'),
  unsloth: text('For Unsloth / Hugging Face'),
  sharegpt: text('For LLaMA-Factory'),
};

/**
 * With nothing selected the label leaves out the number; the button is disabled then anyway.
 */
function describeDownload(count: number): string {
  if (count === 0) return translate('Download examples');
  return translate(plural(count, 'Download {0} example', 'Download {0} examples'), [count]);
}

interface UseStepProps {
  id: string;
  list: TrainingRecords;
  /**
   * Replaced as a whole through onSelect, never changed in place.
   */
  selection: readonly TrainingRecord['id'][];
  onSelect: (ids: readonly TrainingRecord['id'][]) => void;
  actions: Actions;
  /** Also while the examples are being changed. */
  isBusy: boolean;
  /** Ways to train. */
  children: ReactNode;
}

export function UseStep(props: UseStepProps) {
  const { id, list, selection, onSelect, actions, isBusy, children } = props;
  const [format, setFormat] = useState<DatasetFormat>('chatml');
  // Covers just the records now in the list. Its button therefore selects what is shown, whereas
  // selectAll asks the server for the rest too.
  const approved = list.records.filter(({ review_status: status }) => status === 'approved');

  // Replaces the selection with the approved ids from the server, regardless of the list's filter.
  const selectAll = () =>
    actions.run(async (signal) => {
      // If this throws, as it does above 500 examples, onSelect is not reached and the earlier
      // selection stands.
      const ids = await findAllApproved(signal);
      onSelect(ids);
      actions.say(
        translate('{0} approved examples selected across all conversations and pages.', [
          ids.length,
        ]),
      );
    });

  // The message of success comes only after the export has resolved; a failed export skips it.
  const download = () =>
    actions.run(async (signal) => {
      // The export gets the ids as selected, including those the list does not show. The third
      // argument depends on the list's current filter, not on the selected records: it is true
      // only while the domain filter is "personal".
      await exportTrainingDataset(format, selection, list.filter.domain === 'personal', signal);
      actions.say(translate('Your training file was downloaded and checked for integrity.'));
    });

  return (
    <StudioStep
      id={id}
      number={3}
      title={translate('Use your approved examples')}
      text={translate(
        'Select approved examples in step 2. You can download them as a file, or train and test AI on your local server.',
      )}
    >
      <div className="train-acts">
        <b>{describeSelection(selection.length)}</b>
        <Button
          variant="secondary"
          disabled={isBusy || list.isLoading || approved.length === 0}
          onClick={() => onSelect(approved.map((record) => record.id))}
        >
          {translate('Select all approved shown')}
        </Button>
        <Button variant="secondary" disabled={isBusy || list.isLoading} onClick={selectAll}>
          {translate('Use all approved examples from all chats')}
        </Button>
      </div>
      {selection.length === 0 && (
        <p className="set-detail">
          {translate('To continue, approve an example and check “Use this example” on its card.')}
        </p>
      )}
      <p role="status" className="text-sm empty:hidden">
        {actions.status}
      </p>
      <div className="train-box">
        <h3>{translate('Download your examples')}</h3>
        <p className="set-detail">
          {translate(
            'Save a training file to use later or give to your technical team. The standard format is a good starting point.',
          )}
        </p>
        <div className="train-ask">
          <FormField label={translate('File format')}>
            <select
              className="field"
              value={format}
              onChange={({ target }) => setFormat(target.value as DatasetFormat)}
            >
              {Object.entries(formats).map(([key, label]) => (
                <option key={key} value={key}>
                  {translate(label)}
                </option>
              ))}
            </select>
          </FormField>
          <Button
            leftIcon={<DownloadIcon />}
            disabled={isBusy || selection.length === 0}
            onClick={download}
          >
            {describeDownload(selection.length)}
          </Button>
        </div>
      </div>
      {children}
    </StudioStep>
  );
}

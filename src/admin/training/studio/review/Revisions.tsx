/*
 * Shows the revisions of an example as folds, in the order they are given, each with its editor,
 * time and change note outside and its messages inside. An empty note is shown as the initial
 * synthesis, and an empty list renders nothing.
 */
import type { TrainingRevision } from '@/contract/training';
import { formatDateTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import { Fold } from '@/ui/controls/Fold';
import { roleLabels } from './recordTexts';

export function Revisions({ revisions }: { revisions: readonly TrainingRevision[] }) {
  return revisions.map((revision) => {
    // The revision number is also the React key, so it must be unique within the list.
    const { revision_number: number, edited_by: editor, created_at: time } = revision;
    return (
      <Fold
        key={number}
        title={
          <span>
            {translate('Revision {0} · Editor {1}', [number, editor])}
            <small className="set-detail block">
              {`${formatDateTime(time)} · `}
              <bdi>{revision.change_note || translate('Initial synthesis')}</bdi>
            </small>
          </span>
        }
      >
        <dl className="train-revision">
          {revision.messages_json.map(({ role, content }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a version never changes
            <div key={place}>
              <dt>{`${translate(roleLabels[role] ?? role)}:`}</dt>
              <dd dir="auto">{content}</dd>
            </div>
          ))}
        </dl>
      </Fold>
    );
  });
}

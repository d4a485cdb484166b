/*
 * Shows the form that turns everything somebody wrote into training batches. The state and the
 * work live in useDatasetBuilder; Builder draws what the hook returns and hands clicks and typing
 * back to it. The order on screen is the order of work: enter names to hide, prepare, correct the
 * sources page by page, consent, create. The parts after preparation appear only when there are
 * sources. SourcePages keeps nothing but the page number, so corrections go straight to the hook
 * and outlive turning a page.
 */
import './training.css';
import { useState } from 'react';
import type { TrainingCapabilities } from '@/contract/training';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';
import { FormField } from '@/ui/forms/FormField';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import type { TrainingSource } from './collectOwnMessages';
import { readSource } from './readSource';
import { SourceField } from './SourceField';
import { useDatasetBuilder } from './useDatasetBuilder';

/**
 * Sources shown at once. With 45 sources there are three pages, and the last one holds 5.
 */
const PAGE = 20;

interface AllChatsDatasetBuilderProps {
  /**
   * Handed to useDatasetBuilder as it is, null included; the provider shown below comes back from
   * the hook, not from here.
   */
  capabilities: TrainingCapabilities | null;
  /** Examples were made. */
  onCreated: () => void;
}

interface SourcePagesProps {
  sources: readonly TrainingSource[];
  disabled: boolean;
  /**
   * Gets the source object rather than its place on the page, so the caller needs to know nothing
   * of paging.
   */
  correct: (source: TrainingSource, text: string) => void;
}

/**
 * Mounted only while there is at least one source, so the page count is at least 1. The list key
 * is the place among all sources, not on the page: the first field of the second page has key 20,
 * so React does not reuse a field of the first page for it.
 */
function SourcePages({ sources, disabled, correct }: SourcePagesProps) {
  // Counts from 0; the label adds 1. The buttons are disabled at both ends, which keeps the number
  // within range.
  const [page, setPage] = useState(0);
  const pages = Math.ceil(sources.length / PAGE);
  // For page 2 this is 40, and the slice then covers places 40 to 59, or fewer at the end.
  const start = page * PAGE;
  return (
    <>
      <ol className="train-sources">
        {sources.slice(start, start + PAGE).map((source, place) => {
          // Worked out while rendering, from the current text, so a correction changes the mark at
          // once. Only the sources of the visible page are read, not the whole history.
          const { isMeaningful } = readSource(source);
          const { dialogId, messageId, text } = source;
          const name = translate('Conversation {0} · Message {1}', [dialogId, messageId]);
          return (
            <SourceField
              // biome-ignore lint/suspicious/noArrayIndexKey: a message may have several parts, and their order stays
              key={start + place}
              text={text}
              isDropped={!isMeaningful}
              disabled={disabled}
              onChange={(corrected) => correct(source, corrected)}
            >
              {isMeaningful ? name : `${name} · ${translate('Greeting or short text; excluded')}`}
            </SourceField>
          );
        })}
      </ol>
      <div className="flex items-center justify-between gap-2">
        <Button variant="secondary" disabled={page === 0} onClick={() => setPage(page - 1)}>
          {translate('Previous')}
        </Button>
        <span className="text-muted text-sm tabular-nums">
          {`${formatNumber(page + 1)} / ${formatNumber(pages)}`}
        </span>
        <Button variant="secondary" disabled={page + 1 >= pages} onClick={() => setPage(page + 1)}>
          {translate('Next')}
        </Button>
      </div>
    </>
  );
}

function Builder({ capabilities, onCreated }: AllChatsDatasetBuilderProps) {
  useLanguage();
  const builder = useDatasetBuilder(capabilities, onCreated);
  // `remaining` has three states. Null means that the sources can still be corrected. A list with
  // entries locks the fields and makes the button offer to continue that many batches. An empty
  // list means that nothing is left, and it alone switches off the question on leaving; otherwise
  // names or sources are enough to ask it.
  const { names, sources, isBusy, remaining, provider } = builder;
  return (
    <SettingsSection title={translate('Prepare data from all my chats')}>
      <div className="train-form">
        <LeaveQuestion
          hasUnsaved={remaining?.length !== 0 && (names.trim() !== '' || sources.length > 0)}
        />
        <p className="text-muted text-sm">
          {translate(
            'Reads your full available chat history, including conversations you have not opened recently. Only your own text messages are included. Encrypted messages are decrypted on this device; unreadable messages and inaccessible history are reported.',
          )}
        </p>
        <FormField label={translate('Names or project details to hide')}>
          <TextArea
            dir={writingDirection(names)}
            rows={3}
            maxLength={8000}
            placeholder={translate('One name or phrase per line')}
            value={names}
            disabled={isBusy}
            onChange={({ target }) => builder.hide(target.value)}
          />
        </FormField>
        <div className="flex flex-wrap gap-2">
          <Button
            variant={sources.length > 0 ? 'secondary' : 'primary'}
            disabled={isBusy}
            onClick={builder.prepare}
          >
            {translate('Prepare all chats locally')}
          </Button>
          {isBusy && (
            <Button variant="secondary" onClick={builder.stop}>
              {translate('Stop')}
            </Button>
          )}
        </div>
        <p role="status" className="text-sm empty:hidden">
          {builder.status}
        </p>
        {sources.length > 0 && (
          <>
            <h3>
              {translate('Review your data · {0} text sections · {1} batches', [
                sources.length,
                builder.batchCount,
              ])}
            </h3>
            <SourcePages
              sources={sources}
              disabled={isBusy || remaining !== null}
              correct={builder.correct}
            />
            <p className="wrap-anywhere text-muted text-sm">
              {provider
                ? translate('Reviewed text will be sent to {0} at {1}.', [
                    provider.model,
                    provider.endpoint,
                  ])
                : translate('No AI provider is available to create examples.')}{' '}
              {translate('Each conversation keeps its own permission and source history.')}
            </p>
            <Checkbox
              className="text-sm"
              checked={builder.hasConsent}
              disabled={isBusy}
              onChange={builder.setConsent}
            >
              {translate(
                'I reviewed these messages and authorize sending the cleaned text to this provider to create training examples.',
              )}
            </Checkbox>
            <Button disabled={!builder.canCreate} onClick={builder.create}>
              {remaining !== null && remaining.length > 0
                ? translate('Continue {0} remaining batches', [remaining.length])
                : translate('Create examples from all reviewed chats')}
            </Button>
            <p className="text-muted text-sm">
              {translate(
                'Creation follows the server’s hourly request limit. Completed batches are kept if you stop; keep this page open to continue the remaining batches later. Creating examples does not train a model.',
              )}
            </p>
          </>
        )}
      </div>
    </SettingsSection>
  );
}

/** Has examples made of what somebody has written in all conversations. Another account begins anew. */
export function AllChatsDatasetBuilder(props: AllChatsDatasetBuilderProps) {
  const userId = useAuthStore(({ user }) => user?.id);
  // A new key makes React discard Builder with all its state, so names, sources and consent of one
  // account do not show up under the next.
  return <Builder key={userId} {...props} />;
}

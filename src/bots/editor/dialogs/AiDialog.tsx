/*
 * Sends a described idea and the current draft off to be built, and shows the finished workflow
 * for approval. Generating and resuming an earlier build take the same path through the editor,
 * which ends in one result held in local state. The list of recent builds is a separate query,
 * polled while the dialog is open and read again after each attempt. The draft is handed a new
 * definition only when the result is applied.
 */
import { useQuery } from '@tanstack/react-query';
import { type FormEvent, useId, useState } from 'react';
import { botKeys, botsApi } from '@/bots/botsApi';
import { useBotEditor, useEditorBusy, useEditorState } from '@/bots/editor/state/useBotEditor';
import { statusWord } from '@/bots/editor/statusWords';
import { stepTypeOf } from '@/bots/workflow/steps';
import type { BotBuild, BotBuildResult } from '@/contract/bots';
import { formatDateTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { useFocusOnArrival } from '@/ui/controls/useFocusOnArrival';
import { Checkbox } from '@/ui/forms/Checkbox';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { EditorModal } from './EditorModal';

const READ_EVERY_MS = 5000;

interface RecentBuildsProps {
  builds: readonly BotBuild[];
  isBusy: boolean;
  onOpen: (buildId: string) => void;
}

/**
 * A failed build keeps its row but gets no button. A succeeded one can be opened, and any other
 * status offers to resume; both buttons call the same onOpen with the build's id.
 */
function RecentBuilds({ builds, isBusy, onOpen }: RecentBuildsProps) {
  return (
    <section className="builds">
      <h3>{translate('Recent AI drafts')}</h3>
      <ul>
        {builds.map(({ id, status, created_at }) => (
          <li key={id}>
            <span>
              {statusWord(status)}
              <small>{formatDateTime(created_at)}</small>
            </span>
            {status !== 'failed' && (
              <Button variant="subtle" disabled={isBusy} onClick={() => onOpen(id)}>
                {status === 'succeeded' ? translate('Open draft') : translate('Resume')}
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Lists the steps in the order of the definition's nodes, which need not be the order in which
 * they run. Pressing the button only calls onApply; nothing here touches the draft.
 */
function BuiltWorkflow({ result, onApply }: { result: BotBuildResult; onApply: () => void }) {
  const titleId = useId();
  // The section needs its tabIndex of -1 to take focus from a script; it stays out of the tab
  // order.
  const section = useFocusOnArrival<HTMLElement>(result);
  return (
    <section ref={section} tabIndex={-1} className="preview outline-none" aria-labelledby={titleId}>
      <h3 id={titleId}>{translate('Your workflow is ready to review')}</h3>
      <p dir="auto" className="whitespace-pre-line">
        {result.summary}
      </p>
      <ol className="trace">
        {result.definition.nodes.map((step) => (
          <li key={step.id}>
            <bdi>{translate(step.title)}</bdi>
            <small>{translate(stepTypeOf(step).label)}</small>
          </li>
        ))}
      </ol>
      <p className="step-hint">
        {translate(
          'Applying changes only the draft. Test it and review permissions before publishing.',
        )}
      </p>
      <Button size="lg" onClick={onApply}>
        {translate('Apply to draft')}
      </Button>
    </section>
  );
}

/** Turns an idea into a workflow. What it has built waits here until somebody applies it. */
export function AiDialog({ initialPrompt }: { initialPrompt: string }) {
  useLanguage();
  const editor = useBotEditor();
  const { id: botId, role } = useEditorState(({ bot }) => bot);
  const open = useEditorState(({ dialog }) => dialog === 'ai');
  const isBusy = useEditorBusy();
  // The prop is only the starting value. A later change of it does not replace what has been
  // typed.
  const [prompt, setPrompt] = useState(initialPrompt);
  // Consent is enforced by the disabled submit button, not inside generate, so another way of
  // calling generate would need its own check.
  const [hasConsent, setConsent] = useState(false);
  // Null until a build succeeds. Besides showing the preview, a result turns the main button into
  // a secondary one for regenerating and ends the question about losing the prompt.
  const [result, setResult] = useState<BotBuildResult | null>(null);
  // The empty default hides the list until the first answer is there. A closed dialog or a viewer
  // disables the query, and with it the polling.
  const { data: builds = [], refetch } = useQuery({
    queryKey: botKeys.builds(editor.userId, botId),
    queryFn: ({ signal }) => botsApi.builds(botId, signal),
    enabled: open && role !== 'viewer',
    staleTime: 0,
    refetchInterval: READ_EVERY_MS,
  });

  // Takes a function instead of a promise, so that the request is not started here but left to
  // editor.ask.
  const build = (work: () => Promise<BotBuildResult>) =>
    void editor.run(async () => {
      try {
        // If the request fails, this assignment is skipped and an earlier result stays on show,
        // while the list is still read again.
        setResult(await editor.ask(work));
      } finally {
        // What is finished must not stand above its result as running.
        void refetch();
      }
    });
  function generate(event: FormEvent) {
    event.preventDefault();
    // Read from the store at the moment of submitting, so that the request carries the latest
    // edits, and typing in the draft does not redraw this dialog.
    const { definition } = editor.store.getState().draft;
    build(() => botsApi.generate(botId, prompt, definition));
  }

  // Leaving asks first only for words that are not blank and have no result yet: a prompt of three
  // spaces lets go at once, and so does any prompt once its workflow is shown.
  return (
    <EditorModal
      open={open}
      onClose={editor.close}
      size="lg"
      title={translate('Build with AI')}
      description={translate(
        'Describe your automation in English or Persian. AI creates connected steps and can write isolated Python logic.',
      )}
    >
      {/* Dismissed, the dialog still has the words. */}
      <LeaveQuestion
        hasUnsaved={({ by }) => by !== 'dismissing' && prompt.trim() !== '' && result === null}
      />
      {builds.length > 0 && (
        <RecentBuilds
          builds={builds}
          isBusy={isBusy}
          onOpen={(id) => build(() => botsApi.resumeBuild(botId, id))}
        />
      )}
      <form className="bot-dialog" onSubmit={generate}>
        <FormField label={translate('What should your bot do?')}>
          <TextArea
            required
            autoFocus
            rows={4}
            maxLength={3000}
            dir={writingDirection(prompt)}
            placeholder={translate(
              'Ask customers for their name and request, classify it, and save a record. Reply in Persian.',
            )}
            value={prompt}
            onChange={({ target }) => setPrompt(target.value)}
          />
        </FormField>
        <Checkbox checked={hasConsent} onChange={setConsent}>
          {translate(
            'Share this request and the current workflow with Osmire’s configured AI provider. Credentials and conversations are excluded.',
          )}
        </Checkbox>
        <Button
          type="submit"
          size="lg"
          variant={result ? 'secondary' : 'primary'}
          loading={isBusy}
          disabled={!hasConsent}
        >
          {result ? translate('Regenerate draft') : translate('Generate workflow')}
        </Button>
      </form>
      {result && (
        <BuiltWorkflow result={result} onApply={() => editor.applyBuilt(result.definition)} />
      )}
    </EditorModal>
  );
}

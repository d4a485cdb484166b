/*
 * Shows the runs of the bot and reads them again at an interval while the tab is open. Each run is
 * a panel that unfolds to its trace. Cancelling and retrying go through `run` and `ask` of the
 * editor, so they share its busy count, its error and its session check, and then read the list
 * again.
 */
import { useQuery } from '@tanstack/react-query';
import { readFailure } from '@/api/readFailure';
import { botKeys, botsApi } from '@/bots/botsApi';
import { useBotEditor, useEditorBusy, useEditorState } from '@/bots/editor/state/useBotEditor';
import { statusWord } from '@/bots/editor/statusWords';
import { triggerWord } from '@/bots/editor/stepSummary';
import { type BotRun, isRunOpen } from '@/contract/bots';
import { formatDateTime } from '@/i18n/dates';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { botErrorText } from '@/messaging/bots/botTexts';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { TabState } from './TabState';
import { Trace } from './Trace';

/**
 * TanStack Query rests this timer while the window is in the background, unless told otherwise.
 */
const READ_EVERY_MS = 5000;

/**
 * Whatever is neither success nor failure is neutral, also a status that this code does not know.
 */
const toneOf = (status: string) =>
  status === 'succeeded' ? 'success' : status === 'failed' ? 'danger' : 'neutral';

function RunPanel({ run, refetch }: { run: BotRun; refetch: () => Promise<unknown> }) {
  const editor = useBotEditor();
  const { id: botId, role } = useEditorState(({ bot }) => bot);
  const isBusy = useEditorBusy();
  // `action` is called as a bare function, so what is passed here must not rely on `this`.
  const act = (action: (botId: string, runId: string) => Promise<unknown>) =>
    void editor.run(async () => {
      await editor.ask(() => action(botId, run.id));
      // Awaited inside `run`, so the editor stays busy and Retry disabled until the new list is
      // there. By default `refetch` resolves even when reading fails, so such a failure shows in
      // the tab and not as the editor's error.
      await refetch();
    });
  // Retry appears just for a failed run whose `userId` is that of the editor; a viewer sees it
  // disabled.
  return (
    <details className="run">
      <summary>
        <Badge tone={toneOf(run.status)}>{statusWord(run.status)}</Badge>
        <span>
          <b>
            {translate('Version {0}', [run.version])}
            {' · '}
            {triggerWord(run.trigger)}
          </b>
          <small>
            {formatDateTime(run.createdAt)}
            {' · '}
            {translate(plural(run.stepCount, '{0} step', '{0} steps'), [run.stepCount])}
          </small>
        </span>
      </summary>
      {run.errorCode && (
        <p className="text-danger">
          <code dir="ltr">{run.errorCode}</code>
        </p>
      )}
      <Trace entries={run.trace} />
      {isRunOpen(run) && (
        <Button variant="secondary" onClick={() => act(botsApi.cancel)}>
          {translate('Cancel run')}
        </Button>
      )}
      {run.status === 'failed' && run.userId === editor.userId && (
        <Button
          variant="secondary"
          disabled={role === 'viewer' || isBusy}
          onClick={() => act(botsApi.retry)}
        >
          {translate('Retry run')}
        </Button>
      )}
    </details>
  );
}

/** What the published bot has done. */
export function RunsTab() {
  useLanguage();
  const { userId } = useBotEditor();
  // Selecting the id alone keeps edits of the draft from drawing the list again.
  const botId = useEditorState(({ bot }) => bot.id);
  const reading = useQuery({
    queryKey: botKeys.runs(userId, botId),
    queryFn: ({ signal }) => botsApi.runs(botId, signal),
    staleTime: 0,
    refetchInterval: READ_EVERY_MS,
  });
  const { data, refetch } = reading;
  const error = readFailure(reading);
  return (
    <TabState
      error={error && botErrorText(error)}
      isLoading={data === undefined}
      empty={
        data?.length === 0 && translate('No runs yet. Publish your bot and start a conversation.')
      }
    >
      {data?.map((run) => (
        <RunPanel key={run.id} run={run} refetch={refetch} />
      ))}
    </TabState>
  );
}

/*
 * Takes the messages of one conversation from a local preview to a training example. `prepare`
 * fills the preview with cleaned lines, the person corrects them and consents, and `send` scrubs
 * once more, obtains a consent id and submits the lines that are not dropped. Preview and consent
 * change together through `showPreview`, so a tick holds for exactly the text on screen. `run`
 * wraps preparing, sending and withdrawing alike: it blocks their buttons meanwhile and puts the
 * outcome, good or bad, into the status line.
 */
import './training.css';
import { useState } from 'react';
import { useAnswer } from '@/admin/useAnswer';
import { isApiError } from '@/api/errors';
import type { TrainingCapabilities, TrainingDomain } from '@/contract/training';
import { translate, useLanguage } from '@/i18n/translate';
import { keptWords, useKeptWords } from '@/messaging/drafts/keptWords';
import { AccountChangedError, currentSession } from '@/session/session';
import { Button } from '@/ui/controls/Button';
import { Fold } from '@/ui/controls/Fold';
import { Checkbox } from '@/ui/forms/Checkbox';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { isTooShort, type PreviewLine, previewOwnMessages } from './previewOwnMessages';
import { SourceField } from './SourceField';
import { scrubTrainingText, trainingSourceLimit } from './scrubTrainingText';
import {
  getTrainingCapabilities,
  giveTrainingConsent,
  makeTrainingExample,
  withdrawTrainingConsent,
} from './trainingApi';
import { trainingErrorText } from './trainingErrorText';
import { trainingTopics } from './trainingTopics';

/**
 * Object.entries types its keys as plain strings; the cast gives them back their domain type. The
 * labels are translated only when drawn.
 */
const topics = Object.entries(trainingTopics) as [TrainingDomain, string][];

interface TrainingConsentFormProps {
  dialogId: number;
  /** An example was made of the conversation. */
  onCreated: () => void;
  /** Its examples are gone. */
  onWithdrawn?: () => void;
}

type Provider = TrainingCapabilities['distillation'];

/**
 * Null stands for capabilities that could not be fetched, and reads the same as a provider that is
 * not available.
 */
function describeProvider(provider: Provider | null): string {
  if (!provider?.available) {
    return translate('AI distillation is unavailable. You can still prepare a private preview.');
  }
  const keeping =
    provider.mode === 'cloud'
      ? translate('This is an external provider; its retention policy applies.')
      : translate('Processing uses the configured local service.');
  const { model, endpoint } = provider;
  return translate('AI receiving this selection: {0} at {1}. {2}', [model, endpoint, keeping]);
}

/**
 * Numbers the lines by their place in the preview, not by message id: place 1 gives "Message 2". A
 * line that was not shortened puts `false` in the list, which the filter removes before joining.
 */
function describeLine({ isDropped, isShortened }: PreviewLine, place: number): string {
  return [
    translate('Message {0}', [place + 1]),
    isDropped
      ? translate('Too short or a greeting; will not be sent')
      : translate('Check for private details'),
    isShortened &&
      translate('Long message shortened to the first {0} characters', [trainingSourceLimit]),
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * Returns the sentence for the status. The cleanup result comes as lists within a list: `[[], [{
 * error: 'ADAPTER_CLEANUP_REQUIRED' }]]` flattens to one entry and gives the warning. With no
 * answer or no cleanup the list is empty and the plain confirmation is used. A failed request
 * rejects and is left to the caller.
 */
async function withdraw(dialogId: number): Promise<string> {
  const left = (await withdrawTrainingConsent(dialogId))?.cleanup?.flat() ?? [];
  const isLeft = left.some(
    ({ remoteArtifactRetained, error }) =>
      remoteArtifactRetained === true || error === 'ADAPTER_CLEANUP_REQUIRED',
  );
  return isLeft
    ? translate(
        'Permission revoked and further use blocked. Some provider files or adapters remain; an administrator must finish cleanup. Completed training cannot be undone.',
      )
    : translate('Consent revoked. Future export and training are blocked for this chat.');
}

/**
 * Has an example made of what somebody has written in one conversation: first it is cleaned here, then read by its
 * person, then sent. Another conversation needs another form (`key`).
 */
export function TrainingConsentForm(props: TrainingConsentFormProps) {
  const { dialogId, onCreated, onWithdrawn } = props;
  useLanguage();
  // Names the kept words per conversation. `prepare` reads them under the same key, so both uses
  // must match.
  const field = `training names ${dialogId}`;
  const [names, setNames] = useKeptWords(field);
  const [topic, setTopic] = useState<TrainingDomain>('personal');
  const [preview, setPreview] = useState<readonly PreviewLine[]>([]);
  const [hasConsent, setConsent] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const [status, setStatus] = useState('');
  const { data: capabilities, error } = useAnswer('capabilities', getTrainingCapabilities);
  // An error counts only while there are no capabilities at all; with data at hand, the provider
  // is still used.
  const isUnknown = capabilities === null && error !== null;
  /** Undefined until the server has answered. */
  const provider = isUnknown ? null : capabilities?.distillation;

  // The one way to change the preview. Each call clears the consent, including the call for every
  // keystroke in a line, so text cannot change under a tick already given.
  function showPreview(lines: readonly PreviewLine[]) {
    setPreview(lines);
    setConsent(false);
  }

  /** The status says how it went. */
  async function run(action: () => Promise<string>, describeFailure: (error: unknown) => string) {
    setBusy(true);
    // A rejection becomes a status text here, so the next line is reached after failures too and
    // the buttons come back.
    setStatus(await action().catch(describeFailure));
    setBusy(false);
  }

  // Returns the status text; an empty result is not an error but asks to open the chat.
  async function prepare(): Promise<string> {
    // Old lines go first, so a failure leaves nothing on screen that could still be sent.
    showPreview([]);
    const session = currentSession();
    if (session === null) throw new AccountChangedError();
    let lines: PreviewLine[];
    let hidden: string;
    do {
      // Read from the store of kept words because `names` is fixed to the render in which the
      // click happened. If it was "Ada" and becomes "Ada\nNorthern Light" while the preview is
      // made, the comparison fails and a second pass hides both.
      hidden = keptWords(field);
      lines = await previewOwnMessages(session.userId, dialogId, hidden.split('\n'));
      // A name that was added meanwhile would stand in the preview.
    } while (hidden !== keptWords(field));
    showPreview(lines);
    return lines.length > 0
      ? translate(
          'Review every line below. Remove any remaining names, addresses, project names, or secrets before consenting.',
        )
      : translate(
          'Open this chat first to decrypt your messages locally. Only your own locally decrypted messages are eligible.',
        );
  }

  // Works on the preview of the render in which the button was clicked. It throws on failure, and
  // the lines and the consent then stay for another attempt.
  async function send({ endpoint, model }: Provider): Promise<string> {
    // Taken once, before anything is awaited, so both requests hang on the session that was
    // current at the click.
    const signal = currentSession()?.ended;
    if (signal === undefined) throw new AccountChangedError();
    const sources = preview
      .filter(({ isDropped }) => !isDropped)
      // Somebody may have typed a number into it.
      .map(({ messageId, text }) => ({ messageId, text: scrubTrainingText(text) }));
    // Has to come first: its id goes into the next request, and if it fails, no message text is
    // sent.
    const consentId = await giveTrainingConsent(dialogId, signal);
    // Only the topic `personal` gives the personal mode; `legal`, for instance, is sent as
    // `enterprise`.
    const mode = topic === 'personal' ? 'personal' : 'enterprise';
    await makeTrainingExample(
      { dialogId, endpoint, model, consentId, domain: topic, mode, sources },
      signal,
    ).catch((error) => {
      // Where the answer to an earlier attempt was lost, the list does not show its example yet.
      if (isApiError(error) && error.serverCode === 'DUPLICATE_TRAINING_RECORD') onCreated();
      // Passed on so that `run` shows the error. It also skips the lines below, so `onCreated` is
      // not called twice.
      throw error;
    });
    // Sending the same lines again now takes a new preview and a new consent.
    showPreview([]);
    onCreated();
    return translate(
      'Your example is ready. Continue to step 2 in the Training Studio to check the question and answer.',
    );
  }

  // If withdrawing fails, the preview stays and `onWithdrawn` is not called.
  async function takeBack(): Promise<string> {
    const answer = await withdraw(dialogId);
    showPreview([]);
    onWithdrawn?.();
    return answer;
  }

  // Also true for an empty preview, but the button that uses it is drawn only when there are
  // lines. Typing judges a line's length again, so a dropped one can become sendable and the
  // reverse.
  const isAllDropped = preview.every(({ isDropped }) => isDropped);
  return (
    <div className="train-form">
      <header>
        <h3>{translate('Protect private details')}</h3>
        <p className="text-muted text-sm">
          {translate(
            'First, make a preview on this device. Phone numbers and common secrets are removed automatically. Add names and project details below that should also be hidden, then check the preview yourself.',
          )}
        </p>
      </header>
      <FormField label={translate('Names or projects to hide')}>
        <TextArea
          dir={writingDirection(names)}
          rows={3}
          maxLength={8000}
          placeholder={translate('Ada Lovelace\nProject Northern Light')}
          value={names}
          onChange={({ target }) => {
            setNames(target.value);
            // The lines were cleaned with the previous names, so they no longer fit and must be
            // made again.
            showPreview([]);
          }}
        />
      </FormField>
      <FormField label={translate('What are these messages about?')}>
        <select
          className="field"
          value={topic}
          onChange={({ target }) => setTopic(target.value as TrainingDomain)}
        >
          {topics.map(([key, label]) => (
            <option key={key} value={key}>
              {translate(label)}
            </option>
          ))}
        </select>
      </FormField>
      <Button
        variant={preview.length > 0 ? 'secondary' : 'primary'}
        disabled={isBusy}
        onClick={() =>
          run(prepare, () => translate('Local preparation failed. No transcript was sent.'))
        }
      >
        {isBusy ? translate('Please wait…') : translate('Preview messages safely')}
      </Button>
      <p role="status" className="text-sm empty:hidden">
        {status ||
          (isUnknown &&
            translate('Could not check the AI provider. Reload before sending any messages.'))}
      </p>
      {preview.length > 0 && (
        <ol className="train-sources">
          {preview.map((line, place) => (
            <SourceField
              key={line.messageId}
              label={translate('Scrubbed source {0}', [line.messageId])}
              text={line.text}
              isDropped={line.isDropped}
              onChange={(text) =>
                showPreview(preview.with(place, { ...line, text, isDropped: isTooShort(text) }))
              }
            >
              {describeLine(line, place)}
            </SourceField>
          ))}
        </ol>
      )}
      {provider !== undefined && (
        <p className="wrap-anywhere text-muted text-sm">{describeProvider(provider)}</p>
      )}
      {preview.length > 0 && (
        <>
          <Checkbox className="text-sm" checked={hasConsent} onChange={setConsent}>
            {translate(
              'I checked these messages and removed private details. I allow this reviewed text to be sent to the configured AI service to create a training example.',
            )}
          </Checkbox>
          <Button
            disabled={isBusy || !provider?.available || !hasConsent || isAllDropped}
            onClick={() => provider && run(() => send(provider), trainingErrorText)}
          >
            {translate('Send reviewed messages and create example')}
          </Button>
        </>
      )}
      <Fold title={translate('Manage permission')}>
        <div className="train-form">
          <p className="text-muted text-sm">
            {translate(
              'Withdrawing permission blocks future training and downloads for this conversation. It cannot recall files already downloaded or undo earlier training.',
            )}
          </p>
          <Button
            variant="danger"
            disabled={isBusy}
            onClick={() => run(takeBack, () => translate('Could not revoke consent.'))}
          >
            {translate('Withdraw permission for this conversation')}
          </Button>
        </div>
      </Fold>
    </div>
  );
}

/*
 * Turns whatever was thrown into one translated sentence for the training screen.
 * `trainingErrorText` first reduces the error to a code through `codeOf`, then goes from the most
 * specific source to the least: the exact table, the abort check, the word patterns, the HTTP
 * status, and last a general text. The first step that fits returns, so the order of the steps
 * decides what a person reads. Nothing here throws on an odd value: what is no `Error` simply has
 * an empty code and ends at the general text.
 */
import { isApiError } from '@/api/errors';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/**
 * A code has to equal one of these keys as a whole; one that merely contains a key goes on to
 * `textByWords`. TRAINING_BASE_MODEL_REQUIRED stands in both tables: the bare code gets the text
 * from here, and only a longer code around it reaches the pattern.
 */
const textByCode: Readonly<Record<string, string>> = {
  NO_TRAINABLE_KNOWLEDGE: text(
    'These messages do not contain enough information for a training example. Choose messages with a question, explanation, decision, or procedure.',
  ),
  INVALID_DISTILLATION: text(
    'The AI returned an invalid training example. Your preview is still here; try creating the example again.',
  ),
  UNGROUNDED_DISTILLATION: text(
    'The AI could not support its example with a quote from your selected messages. No example was saved. Try a clearer, focused selection.',
  ),
  AI_CORE_UPSTREAM_FAILED: text(
    'The configured AI provider rejected the request. The server administrator needs to check its model, credentials, and account limits.',
  ),
  AI_CORE_INCOMPLETE_STREAM: text(
    'The AI response was interrupted. Your preview is still here; try again.',
  ),
  AI_CORE_INVALID_STREAM: text(
    'The AI provider returned an unreadable response. No example was saved.',
  ),
  DUPLICATE_TRAINING_RECORD: text(
    'This example already exists. Find it in the review list instead of creating it again.',
  ),
  EMPTY_OR_OVERSIZED_THREAD: text(
    'Choose a smaller selection with substantive messages. Greetings alone cannot create a training example.',
  ),
  INVALID_SOURCES: text(
    'The selected messages are invalid or too numerous. Prepare a new preview with up to 100 messages.',
  ),
  EXPORT_REQUIRES_1_TO_500_APPROVED_RECORDS: text(
    'Select between 1 and 500 currently approved examples before downloading or training.',
  ),
  INVALID_OR_UNSCRUBBED_MESSAGES: text(
    'The example contains invalid text or private details. Review and remove sensitive information before saving.',
  ),
  TRAINER_NOT_READY: text(
    'The local training worker is not ready. Its GPU, model, and dependencies need to be configured.',
  ),
  TRAINER_UNAVAILABLE: text(
    'The local training worker cannot be reached. Your approved examples can still be downloaded.',
  ),
  INVALID_TRAINING_ARTIFACT: text(
    'The worker did not confirm a saved adapter covering every selected example. This run was not marked successful. Update or inspect the training worker.',
  ),
  TRAINING_INFERENCE_NOT_CONFIGURED: text(
    'Training can save an adapter, but A/B testing needs a local inference server with LoRA load support. Ask the operator to set AI_TRAINING_INFERENCE_BASE_URL.',
  ),
  TRAINING_BASE_MODEL_REQUIRED: text(
    'Local training needs AI_TRAINING_BASE_MODEL (or a local AI_CORE_MODEL). Chat AI can stay on a separate cloud model.',
  ),
  TRAINING_STREAM_OVERFLOW: text(
    'The training progress stream grew too large and was stopped. The job was cancelled safely; try again with fewer examples.',
  ),
};

/** For codes that contain one of the words. The first that fits counts. */
const textByWords: readonly (readonly [RegExp, string])[] = [
  [
    /HOSTED_TRAINING_(?:DISABLED|NOT_CONFIGURED|AIRGAP)/,
    text(
      'Hosted training is not enabled here. Download your approved dataset or configure an eligible training provider.',
    ),
  ],
  [
    /MODEL_NOT_ALLOWED|UNSUPPORTED_MODEL/,
    text(
      'This model is not enabled for training. Choose a model supported by your training provider.',
    ),
  ],
  [
    /PROVIDER_CHANGED/,
    text('The AI provider changed. Reload and review the new provider before sharing data.'),
  ],
  [
    /LOCAL_TRAINING_DISABLED|TRAINER_NOT_CONFIGURED|TRAINER_TOKEN_REQUIRED|ADAPTER_ROOT_REQUIRED|AI_CORE_DISABLED|TRAINING_BASE_MODEL_REQUIRED/,
    text(
      'Training is not set up on this server yet. Ask your server administrator to connect the local training service. You can still review and download examples.',
    ),
  ],
  [
    /TRAINING_INFERENCE_NOT_CONFIGURED/,
    text(
      'The adapter was trained, but compare/load needs a local inference server. Export still works. Ask the operator to configure AI_TRAINING_INFERENCE_BASE_URL.',
    ),
  ],
  [
    /TRAINING_RATE_LIMIT/,
    text('The hourly training request limit has been reached. Try again later.'),
  ],
  [
    /GPU_CAPACITY|TRAINER_BUSY|TRAINING_REQUEST_BUSY/,
    text('The training server is busy. Please try again in a few minutes.'),
  ],
  [
    /CONSENT|REVOKED|CHANGED/,
    text(
      'Permission or an example has changed. Review your selection and permissions before trying again.',
    ),
  ],
  [
    /UNSCRUBBED/,
    text(
      'Some private details may remain. Remove phone numbers, account details, or passwords and try again.',
    ),
  ],
  [
    /REVISION_CONFLICT/,
    text('This example was changed elsewhere. Reload the list and review the latest version.'),
  ],
];

/**
 * An API error gives its server code, or its message where that code is empty. Any other `Error`
 * gives its message, so the result may be ordinary prose and not a code; the callers' later checks
 * have to allow for that.
 */
function codeOf(error: unknown): string {
  if (isApiError(error)) return error.serverCode || error.message;
  return error instanceof Error ? error.message : '';
}

/** What the studio says about whatever has failed. */
export function trainingErrorText(error: unknown): string {
  const code = codeOf(error);
  // The code can be any message text, so only the table's own keys may count. A plain lookup of
  // "constructor" would find what every object inherits and hand a function to `translate`.
  const known = Object.hasOwn(textByCode, code) ? textByCode[code] : undefined;
  // The code is added after translation, so it reads the same in every language.
  if (known !== undefined) return `${translate(known)} (${code})`;
  // This stands before the patterns because the message of an abort is free text, which should not
  // be searched for code words.
  if (error instanceof Error && error.name === 'AbortError') {
    return translate('Training was stopped. You can start again when ready.');
  }
  // The patterns are not anchored and can overlap, so their order matters. PROVIDER_CHANGED fits
  // its own entry and also the later one with CHANGED; `find` stops at the first, and moving the
  // broad entry up would hide the precise text.
  const similar = textByWords.find(([words]) => words.test(code));
  if (similar !== undefined) return translate(similar[1]);
  // Undefined for everything but an API error, which then skips the status checks below.
  const status = isApiError(error) ? error.status : undefined;
  // The status is asked only after the codes: a 403 that carries a code from the tables keeps its
  // more exact text.
  if (status === 401 || status === 403 || status === 404) {
    return translate(
      'Your access could not be verified. Sign in again; shared training requires the AI administrator permission.',
    );
  }
  if (status === 0) {
    return translate('The server could not be reached. Check your connection and try again.');
  }
  // Accepts 1 to 80 characters, starting with a capital and going on with capitals, digits and
  // underscores. Prose such as "Failed to fetch" does not pass, so a raw message is not put into
  // the sentence.
  const isCode = /^[A-Z][A-Z0-9_]{0,79}$/.test(code);
  // An unlisted code like SOME_NEW_CODE is shown as it is. An API error with status 500 and a
  // message in prose gives "HTTP 500". An ordinary error with such a message gives false, which
  // picks the sentence without a placeholder.
  const detail = isCode ? code : status !== undefined && `HTTP ${status}`;
  return detail
    ? translate(
        'This action failed ({0}). Your current preview has been kept. Try again or share this error code for diagnosis.',
        [detail],
      )
    : translate(
        'This action failed. Your current preview has been kept. Try again or share this error code for diagnosis.',
      );
}

/*
 * Turns bot categories and errors of the bot server into words for people. Both tables are built
 * once, on import, from texts in English. Category labels are handed out as they stand and are
 * left for the caller to translate, whereas error texts are translated at the moment somebody asks
 * for one. An error is matched by its code first, then by its status, and ends at a general text
 * if neither says more.
 */
import { isApiError } from '@/api/errors';
import type { BotCategory } from '@/contract/bots';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/**
 * Typed by BotCategory, so a new category in the contract needs a label here before the code
 * compiles.
 */
export const botCategoryLabels: Readonly<Record<BotCategory, string>> = {
  general: text('General'),
  productivity: text('Productivity'),
  support: text('Customer support'),
  education: text('Education'),
  community: text('Community'),
  personal: text('Personal assistant'),
};

/** English; a category that this version does not know counts as general. */
export const botCategoryLabel = (category: BotCategory | undefined): string =>
  botCategoryLabels[category ?? 'general'] ?? botCategoryLabels.general;

/**
 * Shared by two codes below, which thus read the same to people and need one translation.
 */
const noProvider = text('The AI provider is unavailable. Try again later.');

/**
 * The keys are the codes as the server sends them, so renaming one here silently turns its error
 * into a general text. Any string is accepted as a key by the type, which means that the compiler
 * does not notice a misspelt or absent code.
 */
const textByCode: Readonly<Record<string, string>> = {
  AI_NOT_GRANTED: text('Osmire AI Pro is required for AI features.'),
  BOT_WEB_SEARCH_UNAVAILABLE: text('Web search is temporarily unavailable. Try again later.'),
  INVALID_BOT_SEARCH_QUERY: text('Enter a search query of up to 500 characters.'),
  INVALID_BOT_WEB_URL: text('Enter a public HTTPS page URL.'),
  INVALID_BOT_AVATAR: text('Choose a PNG, JPEG or WebP photo smaller than 10 MB.'),
  INVALID_BOT_PROFILE: text('Check the bot’s photo, introduction and profile settings.'),
  BOT_MESSAGE_NOT_FOUND: text('This message is no longer available. Reload the conversation.'),
  BOT_AI_BUILD_PENDING: text('AI is still building your workflow. Open the builder to resume.'),
  BOT_WORKER_UNAVAILABLE: text('Bot execution is temporarily unavailable.'),
  AI_CORE_DISABLED: text('The server’s AI provider is not configured.'),
  AI_CORE_UPSTREAM_FAILED: noProvider,
  AI_LOCAL_UNAVAILABLE: noProvider,
  BOT_REGION_REQUIRED: text(
    'This bot runs in another region. Connect to its home server and retry.',
  ),
  BOT_AI_ACCOUNT_DISABLED: text('AI is disabled in account settings.'),
  BOT_PYTHON_UNAVAILABLE: text('Python isolation is unavailable on this server.'),
  BOT_PYTHON_FAILED: text('The Python step failed. Review the code or ask AI to repair it.'),
  BOT_PYTHON_TIMEOUT: text('Python exceeded its execution time limit.'),
  BOT_AI_BUILD_LIMIT: text('You have reached the AI builder limit. Try again later.'),
  BOT_AI_PLAN_INVALID: text(
    'AI could not produce a valid workflow. Refine your request and retry.',
  ),
  BOT_AI_CONSENT_REQUIRED: text('Review AI data sharing before generating a workflow.'),
  BOT_HANDLE_TAKEN: text('That bot username is already taken.'),
  INVALID_BOT_HANDLE: text('Use 5–32 letters, numbers or underscores, beginning with a letter.'),
  BOT_DRAFT_CHANGED: text('This draft changed on another device. Reload before saving.'),
  BOT_NOT_FOUND: text('This bot is unavailable or you do not have access.'),
  BOT_CAPABILITIES_NOT_GRANTED: text('Grant the required permissions before publishing.'),
  BOT_OWNER_REQUIRED: text('Only the bot owner can do this.'),
  BOT_READ_ONLY: text('You have view-only access to this bot.'),
  BOT_WORKFLOW_CYCLE: text('Connections cannot create a loop.'),
  BOT_TRIGGER_NOT_CONNECTED: text('Connect every trigger to an action.'),
  BOT_NODE_NOT_CONNECTED: text('Connect every step or remove unused steps.'),
  BOT_BRANCH_NOT_CONNECTED: text('Connect both the Yes and No branches.'),
  INVALID_BOT_CONNECTION: text('Choose a valid connection between steps.'),
  BOT_CONSENT_REQUIRED: text('Review this bot’s current permissions before continuing.'),
  BOT_SESSION_BUSY: text('Wait for the current run to finish or cancel it.'),
  BOT_RUN_LIMIT: text('This bot has reached its run limit. Try again later.'),
  BOT_TRIGGER_NOT_FOUND: text('This bot has no workflow for that message or command.'),
  BOT_HTTP_HOST_NOT_APPROVED: text('Choose an approved service host.'),
  BOT_HTTP_HOST_NOT_GRANTED: text('Grant access to this service first.'),
  BOT_HTTP_CREDENTIAL_DENIED: text('The credential is missing or belongs to another service.'),
  INVALID_BOT_VARIABLE: text('Choose a value from the variable picker.'),
  INVALID_BOT_BOARD: text('Choose a board and a list.'),
  INVALID_BOT_SCHEDULE: text('Choose an interval between 5 minutes and 7 days.'),
  INVALID_BOT_TEMPLATE: text('Check the inserted values in this field.'),
  BOT_OUTPUT_TOO_LARGE: text('A step produced too much text.'),
  BOT_VERSION_CHANGED: text('The published workflow changed. Start a new run.'),
};

/** What people are told when the server of the bots refuses, or cannot be reached. */
export function botErrorText(error: unknown): string {
  // A plain Error goes straight to the last text, even if its message happens to equal a code of
  // the table.
  if (isApiError(error)) {
    // Some answers carry the code in the place of the words: for { error: 'BOT_NOT_FOUND' } there
    // is no server code, and the message is what finds the text.
    const code = error.serverCode ?? error.message;
    // Looks at own keys only. A plain lookup of a code like "constructor" would find what every
    // object inherits, and a function instead of a text would go to translate.
    const known = Object.hasOwn(textByCode, code) ? textByCode[code] : undefined;
    if (known !== undefined) return translate(known);
    // Reached with unknown codes only, so a 400 whose code is in the table keeps its more exact
    // text. A 422 with the code X ends here.
    if (error.status === 400 || error.status === 422) {
      return translate('Check the selected step’s fields and connections.');
    }
  }
  // Also the answer for status 0, when no server was reached, and for a 500 with an unknown code.
  return translate('Could not complete this action. Check your connection and retry.');
}

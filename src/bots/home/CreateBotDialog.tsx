/*
 * Asks for the name and username of a new bot, creates it and opens its editor. `newBot` decides
 * the form: with an idea the template is fixed and the idea goes along to the AI builder, without
 * one the template can be changed. On submit the bot is created through `doOnce`, then the lists
 * are refreshed, the kept idea is emptied and the editor opened, in that order. The end of the
 * session or a closed dialog cuts this short.
 */
import { type SubmitEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import { doOnce, inList } from '@/api/doOnce';
import { useBotRoutes } from '@/bots/botRoutes';
import { botsApi } from '@/bots/botsApi';
import { refreshBotLists } from '@/bots/refreshBotLists';
import { useIsOpen } from '@/bots/useIsOpen';
import { botTemplates } from '@/bots/workflow/templates';
import { translate, useLanguage } from '@/i18n/translate';
import { botErrorText } from '@/messaging/bots/botTexts';
import { keepWords } from '@/messaging/drafts/keptWords';
import { currentSession } from '@/session/session';
import { Button } from '@/ui/controls/Button';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { Modal } from '@/ui/overlays/Modal';

/** The field for it, whose words go to the builder of the new bot. */
export const BOT_IDEA = 'bot idea';

/** What a bot is made from. */
export interface NewBot {
  templateId: string;
  /** For the AI builder, which then opens with it. */
  idea: string | null;
}

/**
 * Takes 8 hexadecimal digits of a random UUID, as in `bot_3f9a01bc`. With the prefix that makes 12
 * characters, which fits the pattern of the field.
 */
const proposeHandle = () => `bot_${crypto.randomUUID().replaceAll('-', '').slice(0, 8)}`;

interface CreateBotDialogProps {
  userId: number;
  /** Null while the dialog is closed. */
  newBot: NewBot | null;
  onClose: () => void;
}

/**
 * Mounts the form just while `newBot` is set, so each opening begins with fresh fields and a new
 * proposed username.
 */
export function CreateBotDialog({ userId, newBot, onClose }: CreateBotDialogProps) {
  useLanguage();
  // Lives here and not in the form, because the modal needs it too: it cannot be dismissed while a
  // bot is being created.
  const [isCreating, setCreating] = useState(false);
  // Compared with null on purpose: an empty idea still leads to the AI builder.
  const isBuilding = newBot !== null && newBot.idea !== null;
  return (
    <Modal
      open={newBot !== null}
      dismissable={!isCreating}
      onClose={onClose}
      title={isBuilding ? translate('Name your new bot') : translate('Create a bot')}
      description={
        isBuilding
          ? translate('Give it a name. Your idea will be ready in the AI builder.')
          : translate('Choose a name and a starting point. You can change everything later.')
      }
    >
      {newBot && (
        <CreateBotForm
          userId={userId}
          newBot={newBot}
          isCreating={isCreating}
          setCreating={setCreating}
        />
      )}
    </Modal>
  );
}

interface CreateBotFormProps {
  userId: number;
  newBot: NewBot;
  isCreating: boolean;
  setCreating: (isCreating: boolean) => void;
}

function CreateBotForm({ userId, newBot, isCreating, setCreating }: CreateBotFormProps) {
  const language = useLanguage();
  const navigate = useNavigate();
  const routes = useBotRoutes();
  const { idea } = newBot;
  // Later changes of `newBot` do not reach this state. With an idea there is no field to change
  // it, so the given template stays.
  const [templateId, setTemplateId] = useState(newBot.templateId);
  const [name, setName] = useState(idea === null ? '' : translate('My bot'));
  // The function itself is passed, so React calls it for the first state and not at every render,
  // and the proposal stays the same while somebody types.
  const [handle, setHandle] = useState(proposeHandle);
  const [error, setError] = useState('');
  const templates = botTemplates(language === 'fa');
  const isOpen = useIsOpen();

  async function create(event: SubmitEvent) {
    event.preventDefault();
    const template = templates.find(({ id }) => id === templateId);
    const session = currentSession(userId);
    // Ends without a message when a creation is already running, the template is not in the list,
    // or the user has no current session.
    if (isCreating || template === undefined || session === null) return;
    setCreating(true);
    setError('');
    try {
      // Tried again, the bot itself would have taken its username.
      const { id } = await doOnce(session.ended, ['bot', name, handle, templateId], {
        ...inList(botsApi.list, (bot) => bot.handle === handle),
        // Sends the flow of the chosen template as the first definition, together with the
        // language of the page.
        work: async () => botsApi.create(name, handle, template.flow, language),
      });
      // The answer belongs to a session that is over, so neither its lists nor the kept words are
      // touched. The `finally` block still runs.
      if (session.ended.aborted) return;
      refreshBotLists(userId);
      if (idea !== null) keepWords(BOT_IDEA, '');
      // Whoever has gone elsewhere meanwhile finds the bot in the list.
      if (!isOpen.current) return;
      // Travels in the state of the history entry, so the idea does not show in the address.
      // Without an idea it is null and asks for no builder.
      const state = idea === null ? null : { botAiPrompt: idea, openBotBuilder: true };
      navigate(routes.editor(id), { state });
    } catch (failure) {
      // The form stays open with its words, so a username that is taken can be changed and sent
      // again.
      setError(botErrorText(failure));
      // Nothing may have been heard of it, and the bot be there all the same.
      if (!session.ended.aborted) refreshBotLists(userId);
    } finally {
      // Also reached by the early returns above; without it the dialog could not be dismissed any
      // more.
      setCreating(false);
    }
  }

  // `create` turns a failed request into a message itself, so its promise can be dropped with
  // `void`.
  return (
    <form className="create-bot" onSubmit={(event) => void create(event)}>
      <FormField label={translate('Bot name')}>
        <TextInput
          autoFocus
          required
          maxLength={80}
          dir={writingDirection(name)}
          placeholder={translate('My helpful assistant')}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      </FormField>
      <FormField
        label={translate('Bot username')}
        hint={translate('5–32 letters, numbers or underscores. Start with a letter.')}
      >
        <TextInput
          required
          className="create-bot-handle"
          leftIcon="@"
          dir="ltr"
          maxLength={32}
          pattern="[a-z][a-z0-9_]{4,31}"
          title={translate('5–32 letters, numbers or underscores. Start with a letter.')}
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          value={handle}
          onChange={({ target }) => {
            // Read before the value is replaced, since that moves the cursor. Typing "B" in the
            // middle of "mybot" gives "myBbot" with the cursor at 3, and it is put back to 3 after
            // lowering.
            const { selectionStart } = target;
            const lowered = target.value.toLowerCase();
            if (lowered !== target.value) {
              // The field would put the cursor behind the last letter.
              target.value = lowered;
              target.setSelectionRange(selectionStart, selectionStart);
            }
            // The state gets the text that the field already holds, so React need not write it
            // again and the cursor stays. The pattern accepts small letters only.
            setHandle(lowered);
          }}
        />
      </FormField>
      {idea === null && (
        <FormField label={translate('Starting workflow')}>
          <select
            className="field"
            value={templateId}
            onChange={({ target }) => setTemplateId(target.value)}
          >
            {templates.map((template) => (
              <option key={template.id} value={template.id}>
                {translate(template.name)}
              </option>
            ))}
          </select>
        </FormField>
      )}
      <FormError error={error} />
      <Button type="submit" size="lg" fullWidth loading={isCreating}>
        {idea === null ? translate('Create bot') : translate('Continue to AI builder')}
      </Button>
    </form>
  );
}

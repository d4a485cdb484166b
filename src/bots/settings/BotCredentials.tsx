/*
 * Lists the credentials of a bot by name and host, and lets the owner add or delete them. Both
 * actions run through change. Deleting reads the bot again afterwards, while adding goes through
 * doOnce under a key that is renewed whenever the form changes. That key is random, so it reveals
 * nothing of what was typed.
 */
import { type SubmitEvent, useRef, useState } from 'react';
import { doOnce } from '@/api/doOnce';
import { botsApi } from '@/bots/botsApi';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextInput } from '@/ui/forms/TextInput';
import { TrashIcon } from '@/ui/icons';
import type { BotSectionProps } from './useBotChange';

/** Keys for services that the bot reads. */
export function BotCredentials({ bot, isOwner, isBusy, change }: BotSectionProps) {
  useLanguage();
  return (
    <SettingsSection
      title={translate('Private credentials')}
      description={translate(
        'Credentials stay encrypted on Osmire servers. Their values are never returned to the editor or AI builder.',
      )}
    >
      {bot.credentials.length > 0 && (
        <ul className="bot-rows">
          {bot.credentials.map(({ id, name, host }) => (
            <li key={id}>
              <div>
                <b dir="auto">{name}</b>
                <small dir="ltr">{host}</small>
              </div>
              <IconButton
                size="lg"
                label={translate('Delete credential')}
                disabled={!isOwner || isBusy}
                onClick={() =>
                  void change(async () => {
                    // The bot is read only after the deletion has succeeded, so the detail handed
                    // to change reflects it. If the deletion fails, the read is skipped.
                    await botsApi.deleteCredential(bot.id, id);
                    return botsApi.detail(bot.id);
                  })
                }
              >
                <TrashIcon />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      {isOwner && <CredentialForm bot={bot} isOwner isBusy={isBusy} change={change} />}
    </SettingsSection>
  );
}

/**
 * The name and token inputs are uncontrolled and read on submit; only the host is React state,
 * because the select has to be checked against the granted hosts.
 */
function CredentialForm({ bot, isBusy, change }: BotSectionProps) {
  const { hosts } = bot.grants;
  // The first approved host need not be a granted one. With a and b approved but only b granted,
  // this starts as a, the select falls back to its empty option, and required holds the form back
  // until b is chosen.
  const [host, setHost] = useState(bot.approvedHosts[0] ?? '');
  /** Stands for what the fields say: nothing else may know the token. */
  const wish = useRef(crypto.randomUUID());

  async function add(event: SubmitEvent<HTMLFormElement>) {
    event.preventDefault();
    // Taken before the first await, because currentTarget is reset once the event has been
    // dispatched.
    const form = event.currentTarget;
    // The cast relies on the name attributes of the inputs below. Renaming one there without
    // changing it here would give null.
    const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
    const [name, secret] = [field('name'), field('secret')];
    // The token is only ever in its field: neither the query cache nor a state of this screen keeps it.
    const credential = { name: name.value, host, secret: secret.value };
    const isAdded = await change((ended) =>
      doOnce(ended, ['credential', bot.id, wish.current], {
        // Remembers the ids from before the attempt, so that find can tell a new credential from
        // an older one with the same name and host.
        before: async () => bot.credentials.map(({ id }) => id),
        work: () => botsApi.credential(bot.id, credential),
        // Looks for a credential with a new id and the name and host that were sent. If the ids
        // were 3 and 5 and the bot now has 3, 5 and 8, only 8 can match. The sent name is trimmed
        // for the comparison, so " Mail " finds a stored "Mail". Undefined means that no such
        // credential is there.
        find: async (before) => {
          const found = await botsApi.detail(bot.id);
          const isAdded = found.credentials.some(
            (each) =>
              !before.includes(each.id) &&
              each.name === credential.name.trim() &&
              each.host === host,
          );
          return isAdded ? found : undefined;
        },
      }),
    );
    // After a failure the fields and the key stay as they are, so submitting them again untouched
    // uses the same key.
    if (!isAdded) return;
    name.value = '';
    secret.value = '';
    // Setting value from script fires no input event, so the form's onInput does not run and the
    // key must be renewed here.
    wish.current = crypto.randomUUID();
  }

  return (
    <form
      className="bot-form"
      onInput={() => {
        // Input events from the three fields bubble up to the form. Without a new key here, an
        // edited credential would go out under the key of the previous attempt.
        wish.current = crypto.randomUUID();
      }}
      onSubmit={(event) => void add(event)}
    >
      <div className="bot-fields">
        <FormField label={translate('Credential name')}>
          <TextInput name="name" dir="auto" required maxLength={80} autoComplete="off" />
        </FormField>
        <FormField label={translate('Service host')}>
          <select
            className="field"
            required
            value={hosts.includes(host) ? host : ''}
            onChange={({ target }) => setHost(target.value)}
          >
            <option value="">{translate('Choose an allowed host')}</option>
            {hosts.map((one) => (
              <option key={one} value={one}>
                {one}
              </option>
            ))}
          </select>
        </FormField>
        <FormField label={translate('Bearer token')}>
          <PasswordInput
            name="secret"
            dir="ltr"
            required
            maxLength={8192}
            autoComplete="new-password"
          />
        </FormField>
      </div>
      <Button type="submit" variant="secondary" disabled={isBusy || hosts.length === 0}>
        {translate('Add credential')}
      </Button>
    </form>
  );
}

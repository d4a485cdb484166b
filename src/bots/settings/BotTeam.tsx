/*
 * Lists the members of a bot and lets the owner add or remove them by username. Both actions call
 * botsApi.member inside change, with either a role or the word "remove" as the last argument.
 * Adding also passes a second function, which turns a failure caused by the typed name into a
 * message of its own; removing passes none.
 */
import { type SubmitEvent, useState } from 'react';
import { explainOwnUsername } from '@/account/ownUsername';
import { isApiError } from '@/api/errors';
import { botsApi } from '@/bots/botsApi';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextInput } from '@/ui/forms/TextInput';
import type { BotSectionProps } from './useBotChange';

/** Null where it was not for the name that the server has refused. */
function explainName(failure: unknown, typed: string): string | null {
  // Without an API error there is no status to judge the name by.
  if (!isApiError(failure)) return null;
  const { status, serverCode } = failure;
  // These two statuses are put down to the form of the name, so the message is worked out from the
  // typed text and not from the response.
  if (status === 400 || status === 422) return explainOwnUsername(typed);
  // A 404 may concern the bot or the account, and only serverCode tells them apart. With
  // BOT_NOT_FOUND the result is null; with another code or none, the username is named as the
  // cause.
  return status === 404 && serverCode !== 'BOT_NOT_FOUND'
    ? translate('No Osmire account has that username.')
    : null;
}

export function BotTeam({ bot, isOwner, isBusy, change }: BotSectionProps) {
  useLanguage();
  const [username, setUsername] = useState('');
  // Starts with the role that can only look, so that the right to edit drafts is a deliberate
  // choice.
  const [role, setRole] = useState<'viewer' | 'editor'>('viewer');

  async function add(event: SubmitEvent) {
    event.preventDefault();
    // Both functions hold the username from the render that was submitted. The explanation thus
    // fits the name that was sent, even if the field has been edited since.
    const isAdded = await change(
      () => botsApi.member(bot.id, username, role),
      (failure) => explainName(failure, username),
    );
    // After a failure the name stays in the field to be corrected. The role is kept either way,
    // which helps when adding several people alike.
    if (isAdded) setUsername('');
  }

  return (
    <SettingsSection
      title={translate('Bot team')}
      description={translate(
        'Editors can change drafts. Viewers can inspect workflows and collected records. Only the owner publishes and grants permissions.',
      )}
    >
      <ul className="bot-rows">
        {bot.members.map((member) => (
          <li key={member.id}>
            <div>
              <b dir="auto">{member.name}</b>
              <small>
                <bdi>{`@${member.username}`}</bdi>
                {` · ${translate(member.role)}`}
              </small>
            </div>
            {isOwner && member.role !== 'owner' && (
              <Button
                variant="ghost"
                disabled={isBusy}
                aria-label={`${translate('Remove')} @${member.username}`}
                onClick={() => void change(() => botsApi.member(bot.id, member.username, 'remove'))}
              >
                {translate('Remove')}
              </Button>
            )}
          </li>
        ))}
      </ul>
      {isOwner && (
        <form className="bot-invite" onSubmit={(event) => void add(event)}>
          <TextInput
            dir={username === '' ? undefined : 'ltr'}
            required
            maxLength={64}
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            aria-label={translate('Username')}
            placeholder={translate('Username')}
            value={username}
            onChange={({ target }) => setUsername(target.value)}
          />
          <select
            className="field"
            aria-label={translate('Role')}
            value={role}
            onChange={({ target }) => setRole(target.value as typeof role)}
          >
            <option value="viewer">{translate('Viewer')}</option>
            <option value="editor">{translate('Editor')}</option>
          </select>
          <Button type="submit" variant="secondary" disabled={isBusy}>
            {translate('Add')}
          </Button>
        </form>
      )}
    </SettingsSection>
  );
}

/*
 * Shows a bot's webhook address and token and lets the owner issue or rotate the token. Both
 * buttons hand their work to the shared `change`, which runs one job at a time, so a copy and a
 * rotation cannot overlap and a failure of either becomes the error text of the settings.
 */
import { useState } from 'react';
import { botsApi } from '@/bots/botsApi';
import type { BotWebhookToken } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { toast } from '@/ui/overlays/toast';
import type { BotSectionProps } from './useBotChange';

/** Lets programs elsewhere start the bot. */
export function BotWebhook({ bot, isOwner, isBusy, change }: BotSectionProps) {
  useLanguage();
  // Shown until the settings are left, and kept nowhere else.
  const [webhook, setWebhook] = useState<BotWebhookToken | null>(null);
  return (
    <SettingsSection
      title={translate('Authenticated webhook')}
      description={translate(
        'Use the token in the x-osmire-bot-token header. Each request needs a unique operationId and an optional text field. Rotating revokes the previous token.',
      )}
    >
      {webhook && (
        <div className="bot-token">
          <code dir="ltr">{`${location.origin}${webhook.path}`}</code>
          <code dir="ltr">{webhook.token}</code>
          <p role="status">{translate('Save this token now. It is shown only once.')}</p>
          <Button
            variant="secondary"
            disabled={isBusy}
            onClick={() =>
              void change(async () => {
                // A refused clipboard write rejects here, so the success notice below is skipped
                // and `change` reports the failure instead.
                await navigator.clipboard.writeText(webhook.token);
                toast.success('Copied');
                // Undefined means there is no newer bot to pass on: `change` still gives true but
                // does not call its update.
                return undefined;
              })
            }
          >
            {translate('Copy token')}
          </Button>
        </div>
      )}
      {isOwner && (
        <Button
          variant="secondary"
          className="justify-self-start"
          disabled={isBusy}
          onClick={() =>
            void change(async () => {
              // State is set after the answer has come, so a failed rotation leaves the earlier
              // token on the screen.
              setWebhook(await botsApi.webhook(bot.id));
              return undefined;
            })
          }
        >
          {bot.webhookConfigured
            ? translate('Rotate webhook token')
            : translate('Generate webhook token')}
        </Button>
      )}
    </SettingsSection>
  );
}

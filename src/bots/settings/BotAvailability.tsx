/*
 * Renders the section that switches a bot on or off, and the dialog that confirms its deletion.
 * Both requests go through the change function from the props, so they share one busy state and
 * one error text. Deletion runs in a fixed order: the request, the refresh of the bot lists, the
 * closing of the dialog, then onDelete. A falsy result from change stops that sequence and leaves
 * the dialog open with the error in it.
 */
import { useState } from 'react';
import { isApiError } from '@/api/errors';
import { botsApi } from '@/bots/botsApi';
import { refreshBotLists } from '@/bots/refreshBotLists';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { FormError } from '@/ui/forms/FormError';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Modal } from '@/ui/overlays/Modal';
import type { BotSectionProps } from './useBotChange';

interface BotAvailabilityProps extends BotSectionProps {
  error: string;
  forgetError: () => void;
  onDelete: () => void;
}

/** Pauses the bot, or ends it. */
export function BotAvailability(props: BotAvailabilityProps) {
  const { bot, isBusy, change, error, forgetError, onDelete } = props;
  useLanguage();
  // Falls back to 0 while the store holds no user, so the list keys can still be built.
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const [isAsking, setAsking] = useState(false);

  async function remove() {
    const isGone = await change(async () => {
      // A 404 counts as a successful deletion. Other failures are thrown again so that change gets
      // to see them.
      await botsApi.remove(bot.id).catch((failure: unknown) => {
        // It is gone already: another device was faster.
        if (!isApiError(failure) || failure.status !== 404) throw failure;
      });
      // Unlike enabling, a deletion has no bot to hand on. Success is therefore read from the
      // result of change, not from this value.
      return undefined;
    });
    if (!isGone) return;
    refreshBotLists(userId);
    setAsking(false);
    onDelete();
  }

  return (
    <SettingsSection
      title={translate('Bot availability')}
      description={translate(
        'Disabling cancels active runs. Deleting removes workflows, credentials, conversations and records.',
      )}
    >
      <div className="flex flex-wrap gap-2">
        <Button
          variant="secondary"
          disabled={isBusy || !bot.publishedVersion}
          onClick={() => void change(() => botsApi.enable(bot.id, !bot.enabled))}
        >
          {bot.enabled ? translate('Disable bot') : translate('Enable bot')}
        </Button>
        <Button
          variant="ghost"
          className="text-danger"
          onClick={() => {
            // A message left by an earlier action would otherwise greet the user in the newly
            // opened dialog.
            forgetError();
            setAsking(true);
          }}
        >
          {translate('Delete bot')}
        </Button>
      </div>
      <Modal
        open={isAsking}
        onClose={() => setAsking(false)}
        size="sm"
        title={translate('Delete bot?')}
        description={translate('This permanently deletes the bot and all of its data.')}
        footer={
          <Button variant="danger" fullWidth loading={isBusy} onClick={() => void remove()}>
            {translate('Delete bot')}
          </Button>
        }
      >
        {/* The section that tells of failures lies behind this dialog. */}
        <FormError className="text-sm" error={error} />
      </Modal>
    </SettingsSection>
  );
}

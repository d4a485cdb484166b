/*
 * Lists the published versions of a bot and turns a chosen one back into its draft. A click runs
 * offer, which passes restore to change together with the abort signal that change supplies.
 * restore sends the request through doOnce and, when it fails, marks the cached bot as stale
 * before passing the failure on.
 */
import { useId } from 'react';
import { doOnce } from '@/api/doOnce';
import { queryClient } from '@/api/queryClient';
import { botKeys, botsApi } from '@/bots/botsApi';
import { formatDateTime } from '@/i18n/dates';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { toast } from '@/ui/overlays/toast';
import type { BotSectionProps } from './useBotChange';

interface BotVersionsProps extends BotSectionProps {
  /** A restored version would replace what is not saved. */
  isDirty: boolean;
}

export function BotVersions({ bot, isBusy, change, isDirty }: BotVersionsProps) {
  useLanguage();
  const id = useId();
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  // The key given to doOnce includes the draft version being replaced. Restoring version 3 over
  // draft 7 and later over draft 9 are therefore two separate operations.
  async function restore(version: number, ended: AbortSignal) {
    try {
      return await doOnce(ended, ['restore', bot.id, bot.draftVersion, version], {
        before: async () => bot.draftVersion,
        work: () => botsApi.restore(bot.id, bot.draftVersion, version),
        // Recognizes a finished restore by a draft number exactly one higher. With 7 before, 8
        // returns the bot as found, while an unchanged 7 or a 9 gives undefined.
        find: async (before) => {
          const found = await botsApi.detail(bot.id);
          return found.draftVersion === before + 1 ? found : undefined;
        },
      });
    } catch (failure) {
      // Another device may have changed the draft. Nothing is unsaved here: the editor takes it over by itself.
      void queryClient.invalidateQueries({ queryKey: botKeys.detail(userId, bot.id) });
      // Without this the promise would resolve, and change would take the failed restore for a
      // success.
      throw failure;
    }
  }
  // The workflow that has changed stands under another tab.
  const offer = async (version: number) => {
    // A falsy result means that the restore did not go through, so no success is announced.
    if (!(await change((ended) => restore(version, ended)))) return;
    toast.success(translate('Version {0} is your draft now', [formatNumber(version)]));
  };
  // Checks the role and not isOwner, because editors may restore drafts too. Unsaved edits lock
  // the buttons as well, since the restored draft would take their place.
  const isFixed = isBusy || isDirty || bot.role === 'viewer';
  return (
    <SettingsSection
      title={translate('Published versions')}
      description={translate('Restore an earlier version as a draft, then review and publish it.')}
    >
      {isDirty && (
        <p className="set-detail">
          {translate('Save your current draft before restoring a version.')}
        </p>
      )}
      {bot.versions.length > 0 && (
        <ul className="bot-rows">
          {bot.versions.map(({ version, created_at: publishedAt }) => (
            <li key={version}>
              <div>
                <b id={`${id}-${version}`}>{translate('Version {0}', [formatNumber(version)])}</b>
                <small>
                  <time dateTime={publishedAt}>{formatDateTime(publishedAt)}</time>
                </small>
              </div>
              <Button
                variant="ghost"
                aria-describedby={`${id}-${version}`}
                disabled={isFixed}
                onClick={() => void offer(version)}
              >
                {translate('Restore draft')}
              </Button>
            </li>
          ))}
        </ul>
      )}
    </SettingsSection>
  );
}

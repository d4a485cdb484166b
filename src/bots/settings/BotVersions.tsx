import { botsApi } from '@/bots/botsApi';
import { formatDateTime } from '@/i18n/dates';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import type { BotSectionProps } from './useBotChange';

interface BotVersionsProps extends BotSectionProps {
  /** A restored version would replace what is not saved. */
  isDirty: boolean;
}

export function BotVersions({ bot, isBusy, change, isDirty }: BotVersionsProps) {
  useLanguage();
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
                <b>{translate('Version {0}', [formatNumber(version)])}</b>
                <small>
                  <time dateTime={publishedAt}>{formatDateTime(publishedAt)}</time>
                </small>
              </div>
              <Button
                variant="ghost"
                disabled={isFixed}
                onClick={() =>
                  void change(() => botsApi.restore(bot.id, bot.draftVersion, version))
                }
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

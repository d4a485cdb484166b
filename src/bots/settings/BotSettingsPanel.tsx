import './botSettings.css';
import type { BotDetail } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { FormError } from '@/ui/forms/FormError';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { BotAvailability } from './BotAvailability';
import { BotCredentials } from './BotCredentials';
import { BotPermissions } from './BotPermissions';
import { BotTeam } from './BotTeam';
import { BotVersions } from './BotVersions';
import { BotWebhook } from './BotWebhook';
import { useBotChange } from './useBotChange';

interface BotSettingsPanelProps {
  bot: BotDetail;
  /** Gets the bot as it is after each change. */
  onUpdate: (bot: BotDetail) => void;
  /** The bot is gone. */
  onDelete: () => void;
  /** Whether the draft has changes that are not saved. */
  isDirty: boolean;
}

/** What a bot may do, who works on it, and whether it is there. Every change takes effect at once. */
export function BotSettingsPanel({ bot, onUpdate, onDelete, isDirty }: BotSettingsPanelProps) {
  useLanguage();
  const { isBusy, error, change, forgetError } = useBotChange(onUpdate);
  const isOwner = bot.role === 'owner';
  const section = { bot, isOwner, isBusy, change };
  return (
    <>
      <SettingsSection
        title={translate('Permissions')}
        description={translate(
          'Only the owner can grant actions. Users review the published bot’s capabilities before chatting.',
        )}
      >
        <FormError className="text-sm" error={error} />
        <BotPermissions {...section} />
      </SettingsSection>
      <BotCredentials {...section} />
      <BotWebhook {...section} />
      <BotTeam {...section} />
      <BotVersions {...section} isDirty={isDirty} />
      {isOwner && (
        <BotAvailability {...section} error={error} forgetError={forgetError} onDelete={onDelete} />
      )}
    </>
  );
}

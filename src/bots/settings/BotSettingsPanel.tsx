import './botSettings.css';
import type { BotDetail } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { SettingsSection } from '@/ui/forms/SettingsSection';

export interface BotSettingsPanelProps {
  bot: BotDetail;
  /** Gets the bot as it is after each change. */
  onUpdate: (bot: BotDetail) => void;
  /** The bot is gone. */
  onDelete: () => void;
  /** Whether the draft has changes that are not saved. */
  isDirty: boolean;
}

/** What a bot may do, who works on it, and whether it is there. */
export function BotSettingsPanel(_: BotSettingsPanelProps) {
  useLanguage();
  return (
    <SettingsSection
      title={translate('Permissions')}
      description={translate(
        'Only the owner can grant actions. Users review the published bot’s capabilities before chatting.',
      )}
    >
      {null}
    </SettingsSection>
  );
}

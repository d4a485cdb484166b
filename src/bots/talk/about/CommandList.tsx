import './commandList.css';
import type { BotCommand } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { ChevronEndIcon } from '@/ui/icons';

interface CommandListProps {
  commands: readonly BotCommand[];
  isBlocked: boolean;
  onCommand: (text: string) => void;
}

/** What can be asked of a bot with one press. */
export function CommandList({ commands, isBlocked, onCommand }: CommandListProps) {
  useLanguage();
  return (
    <ul className="bot-commands">
      {commands.map(({ command, description }) => (
        <li key={command}>
          <span aria-hidden="true" className="bot-slash">
            /
          </span>
          <span>
            <bdi>{description || command}</bdi>
            <small>
              <bdi dir="ltr">/{command}</bdi>
            </small>
          </span>
          <ChevronEndIcon size={18} />
          {/* It covers its row, whose words stay readable under a name that says what a press does. */}
          <button
            type="button"
            aria-label={translate('Run /{0}', [command])}
            disabled={isBlocked}
            onClick={() => onCommand(`/${command}`)}
          />
        </li>
      ))}
    </ul>
  );
}

/*
 * Edits who the bot is and shows its settings, by two different paths. Name, description and
 * appearance go through `changeDraft` into the draft and wait there for a save, outside the undo
 * steps. The settings panel hands back a whole bot, which `takeUpdate` weighs by its
 * `draftVersion` against the one the editor holds.
 */
import './tabs.css';
import { useBotEditor, useEditorBusy, useEditorState } from '@/bots/editor/state/useBotEditor';
import { BotIdentityEditor } from '@/bots/settings/BotIdentityEditor';
import { BotSettingsPanel } from '@/bots/settings/BotSettingsPanel';
import { translate, useLanguage } from '@/i18n/translate';

/** Who the bot is, and what it may do. */
export function PermissionsTab() {
  useLanguage();
  const editor = useBotEditor();
  // Selecting the whole state draws this tab again after every `set` in the store.
  const { bot, draft, isDirty } = useEditorState((state) => state);
  const isBusy = useEditorBusy();
  return (
    <section className="studio-page studio-settings" aria-label={translate('Bot settings')}>
      <BotIdentityEditor
        name={draft.name}
        description={draft.description}
        appearance={draft.appearance}
        onNameChange={(name) => editor.changeDraft({ name })}
        onDescriptionChange={(description) => editor.changeDraft({ description })}
        onAppearanceChange={(appearance) => editor.changeDraft({ appearance })}
        readOnly={bot.role === 'viewer' || isBusy}
      />
      <BotSettingsPanel
        bot={bot}
        isDirty={isDirty}
        onUpdate={editor.takeUpdate}
        onDelete={editor.markDeleted}
      />
    </section>
  );
}

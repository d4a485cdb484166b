/*
 * Draws the row of section tabs with the ways to try the bot, and the foot bar that phones get
 * instead of those buttons. Choosing a tab changes `tab` in the editor's state, from which
 * `BotEditor` picks the view for the panel. `EditorTools` leaves its buttons out on narrow
 * screens; `PhoneTools` is mounted there with the workflow section.
 */
import { useNavigate } from 'react-router';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { botPath } from '@/messaging/bots/botInbox';
import { Button } from '@/ui/controls/Button';
import { TabBar } from '@/ui/controls/TabBar';
import { ChatIcon, PlusIcon, TrialIcon } from '@/ui/icons';
import { AiBuilderButton } from './AiBuilderButton';
import { useNarrowScreen } from './canvas/useNarrowScreen';
import type { EditorTab } from './state/botEditor';
import { useBotEditor, useEditorState } from './state/useBotEditor';

interface TabInfo {
  /**
   * Links a tab to the editor's state: selection is compared by this id, not by the label.
   */
  id: EditorTab;
  label: string;
}

const tabs: readonly TabInfo[] = [
  { id: 'workflow', label: text('Workflow') },
  { id: 'runs', label: text('Runs') },
  { id: 'records', label: text('Records') },
  { id: 'permissions', label: text('Permissions') },
];
/**
 * Shorter words for narrow screens. The ids are those of `tabs` in the same order, so the chosen
 * section stays when the width changes: `runs` is "Runs" there and "Activity" here.
 */
const shortTabs: readonly TabInfo[] = [
  { id: 'workflow', label: 'Workflow' },
  { id: 'runs', label: text('Activity') },
  { id: 'records', label: text('Data') },
  { id: 'permissions', label: text('Settings') },
];

/** The element that shows the chosen section. */
export const PANEL_ID = 'bot-workspace-section';

/** The sections of the workshop, and the ways to try the bot. */
export function EditorTools() {
  useLanguage();
  const navigate = useNavigate();
  const isNarrow = useNarrowScreen();
  const editor = useBotEditor();
  const tab = useEditorState((state) => state.tab);
  const { handle, enabled } = useEditorState(({ bot }) => bot);
  // The selected tab has to come from the list that is shown, so it is looked up there by id. The
  // first one stands in if none matches.
  const shown = isNarrow ? shortTabs : tabs;
  return (
    <div className="studio-tools">
      <TabBar
        label={translate('Bot workspace sections')}
        tabs={shown}
        selected={shown.find(({ id }) => id === tab) ?? (shown[0] as TabInfo)}
        onSelect={({ id }) => editor.showTab(id)}
        controls={PANEL_ID}
      />
      {!isNarrow && (
        <>
          <Button variant="ghost" leftIcon={<TrialIcon />} onClick={() => editor.open('test')}>
            {translate('Test')}
          </Button>
          {enabled && (
            <Button
              variant="ghost"
              leftIcon={<ChatIcon />}
              onClick={() => void navigate(botPath(handle))}
            >
              {translate('Chat with bot')}
            </Button>
          )}
        </>
      )}
    </div>
  );
}

/** On a phone what is needed most lies under the thumb. */
export function PhoneTools() {
  useLanguage();
  const editor = useBotEditor();
  // Viewers can test the bot, but not add a step to it.
  const isViewer = useEditorState(({ bot }) => bot.role === 'viewer');
  return (
    <footer className="studio-foot">
      <AiBuilderButton size="lg" />
      <Button
        size="lg"
        variant="secondary"
        leftIcon={<TrialIcon />}
        onClick={() => editor.open('test')}
      >
        {translate('Test')}
      </Button>
      <Button
        size="lg"
        className="studio-add"
        aria-label={translate('Add step')}
        disabled={isViewer}
        onClick={() => editor.pickStep(true)}
      >
        <PlusIcon />
      </Button>
    </footer>
  );
}

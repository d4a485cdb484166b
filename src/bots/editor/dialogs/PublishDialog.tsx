/*
 * Collects what publishing needs: who may chat with the bot, and a tick for each permission the
 * draft requires but the bot lacks. What is wanted is worked out from the current draft and grants
 * on every render, so edits to either show up at once. Uses that need no new tick are listed for
 * information. The button opens up when nothing wanted is left unticked, and then passes the
 * visibility and the wanted grants to the editor.
 */
import { useState } from 'react';
import { useBotEditor, useEditorBusy, useEditorState } from '@/bots/editor/state/useBotEditor';
import { requiredBotGrants } from '@/bots/workflow/grants';
import type { BotDetail } from '@/contract/bots';
import type { StepType, WorkflowDefinition } from '@/contract/botWorkflow';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { toggled } from '@/lib/toggled';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';
import { FormField } from '@/ui/forms/FormField';
import { CheckIcon } from '@/ui/icons';
import { EditorModal } from './EditorModal';

/**
 * Grant keys with this prefix carry a host after it: 'host:abc' shows 'abc' below its label. The
 * other keys show their label alone.
 */
const HOST = 'host:';

const visibilities: readonly (readonly [BotDetail['visibility'], string])[] = [
  ['private', text('Only me and my bot team')],
  ['public', text('Anyone on Osmire')],
];

/** In English; whether it is allowed already does not matter. */
function usesOf({ nodes }: WorkflowDefinition): string[] {
  const has = (type: StepType) => nodes.some((node) => node.type === type);
  // Only an exact true counts; a missing webSearch means that the step does not search.
  const searches = nodes.some(({ type, config }) => type === 'ai' && config.webSearch === true);
  // One AI step with web search and no web step gives two uses, the public websites and the AI.
  // The labels stay untranslated because they are compared with the labels of the grants and serve
  // as list keys.
  const uses: (readonly [boolean, string])[] = [
    [has('web') || searches, 'Search and read public websites'],
    [has('ai'), 'Use Osmire AI'],
    [has('python'), 'Run isolated Python'],
    [has('record'), 'Collect records'],
    [has('http'), 'Read approved services'],
    [has('board'), 'Add board cards'],
  ];
  return uses.filter(([isUsed]) => isUsed).map(([, label]) => label);
}

/** Freezes the draft into a version that people can talk to, once its owner has allowed what it needs. */
export function PublishDialog() {
  useLanguage();
  const editor = useBotEditor();
  const { bot, draft, dialog } = useEditorState((state) => state);
  const open = dialog === 'publish';
  const isBusy = useEditorBusy();
  // Taken from the bot once, when this mounts. Unlike the ticks, a changed choice survives closing
  // the dialog.
  const [visibility, setVisibility] = useState(bot.visibility);
  const [agreed, setAgreed] = useState<readonly string[]>([]);
  // Drops the ticks while the dialog is closed, so that each opening asks for consent afresh.
  // Setting state during render makes React render again at once; without the check of the length
  // that would never end.
  if (!open && agreed.length > 0) setAgreed([]);

  // An empty list hides the fieldset and leaves the button enabled, since `every` is true for no
  // items. A tick whose grant is no longer wanted does no harm, because only the wanted keys are
  // looked up.
  const wanted = requiredBotGrants(draft.definition, bot.grants);
  // With a tick below, what is still asked for would look allowed.
  const uses = usesOf(draft.definition).filter((use) => !wanted.some(({ label }) => label === use));
  return (
    <EditorModal
      open={open}
      onClose={editor.close}
      initialFocus="panel"
      title={translate('Publish your bot')}
      description={translate(
        'The current draft becomes a fixed version. Review permissions before publishing.',
      )}
    >
      <FormField label={translate('Who can chat with this bot?')}>
        <select
          className="field"
          value={visibility}
          onChange={({ target }) => setVisibility(target.value === 'public' ? 'public' : 'private')}
        >
          {visibilities.map(([key, label]) => (
            <option key={key} value={key}>
              {translate(label)}
            </option>
          ))}
        </select>
      </FormField>
      {wanted.length > 0 && (
        <fieldset className="needs">
          <legend>
            {translate('Allow the permissions required by this workflow before publishing.')}
          </legend>
          {wanted.map(({ key, label }) => (
            <Checkbox
              key={key}
              checked={agreed.includes(key)}
              disabled={isBusy}
              onChange={() => setAgreed((keys) => toggled(keys, key))}
            >
              <span>
                {translate(label)}
                {key.startsWith(HOST) && (
                  <small>
                    <bdi>{key.slice(HOST.length)}</bdi>
                  </small>
                )}
              </span>
            </Checkbox>
          ))}
          {wanted.some(({ key }) => key === 'ai') && (
            <p className="step-hint">
              {translate('AI features require Osmire AI Pro for the owner and user.')}
            </p>
          )}
        </fieldset>
      )}
      {uses.length > 0 && (
        <ul className="uses">
          {uses.map((label) => (
            <li key={label}>
              <CheckIcon size={17} />
              {translate(label)}
            </li>
          ))}
        </ul>
      )}
      <Button
        size="lg"
        loading={isBusy}
        disabled={!wanted.every(({ key }) => agreed.includes(key))}
        onClick={() => void editor.publish(visibility, wanted)}
      >
        {translate('Publish bot')}
      </Button>
    </EditorModal>
  );
}

/*
 * Offers two ways to try a bot: a simulated preview of the draft in the editor store, and a run of
 * the published bot. Both go through the editor's run and ask. A preview ends in local state and
 * is drawn below the form as replies and trace, while a run closes the dialog and leads to the
 * runs tab. The component reads from the shared state whether it is open, so its own state
 * outlives a closed dialog.
 */
import { useState } from 'react';
import { botsApi } from '@/bots/botsApi';
import { useBotEditor, useEditorBusy, useEditorState } from '@/bots/editor/state/useBotEditor';
import { triggerWord } from '@/bots/editor/stepSummary';
import { Trace } from '@/bots/editor/tabs/Trace';
import type { BotPreviewResult } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { EditorModal } from './EditorModal';

const triggers = ['message', 'manual', 'schedule', 'webhook'] as const;

/** Tries the draft as it stands. */
export function TestDialog() {
  useLanguage();
  const editor = useBotEditor();
  // The selector returns the whole state, so a change to any part of it draws this component
  // again.
  const { bot, draft, isDirty, dialog } = useEditorState((state) => state);
  const isBusy = useEditorBusy();
  const open = dialog === 'test';
  // Trigger and text are not reset on opening: whoever closes the dialog and comes back finds the
  // last test still filled in.
  const [trigger, setTrigger] = useState<(typeof triggers)[number]>('message');
  const [text, setText] = useState('/start');
  const [preview, setPreview] = useState<BotPreviewResult | null>(null);
  const [wasOpen, setWasOpen] = useState(open);
  // State is set while rendering, so React renders again before the browser paints, and an old
  // preview is not seen even for a moment. Setting wasOpen makes the condition false on the second
  // pass; without that it would loop.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setPreview(null);
  }
  // A draft whose triggers are all of another kind, such as command, hides the button, even for
  // the owner of an enabled bot.
  const canRun =
    bot.role === 'owner' &&
    bot.enabled &&
    draft.definition.nodes.some(
      ({ type, config }) => type === 'trigger' && config.kind === 'manual',
    );

  const showPreview = () =>
    void editor.run(async () => {
      // Read from the store when the action runs, not taken from the render, so the newest draft
      // is sent.
      const { definition } = editor.store.getState().draft;
      // If the request throws, setPreview is not reached and the earlier preview stays on screen.
      setPreview(await editor.ask(() => botsApi.preview(bot.id, definition, text, trigger)));
    });
  const runPublished = () =>
    void editor.run(async () => {
      // Takes no definition and no trigger, only the text. Closing comes after the await, so a
      // failed run leaves the dialog open with its text.
      await editor.ask(() => botsApi.run(bot.id, text));
      editor.close();
      editor.showTab('runs');
    });

  return (
    <EditorModal
      open={open}
      onClose={editor.close}
      title={translate('Test workflow')}
      description={translate(
        'Preview replies and branches. AI, Python, services and writes are simulated; nothing is sent or saved.',
      )}
    >
      <FormField label={translate('Trigger')}>
        <select
          className="field"
          value={trigger}
          onChange={({ target }) =>
            setTrigger(triggers.find((one) => one === target.value) ?? 'message')
          }
        >
          {triggers.map((one) => (
            <option key={one} value={one}>
              {triggerWord(one)}
            </option>
          ))}
        </select>
      </FormField>
      <FormField label={translate('Test message')}>
        <TextArea
          rows={2}
          maxLength={4000}
          dir={writingDirection(text)}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </FormField>
      <Button size="lg" disabled={isBusy} onClick={showPreview}>
        {translate('Preview workflow')}
      </Button>
      {canRun && (
        <Button size="lg" variant="secondary" disabled={isBusy || isDirty} onClick={runPublished}>
          {translate('Run published workflow')}
        </Button>
      )}
      {/* There before its words: what comes together with them may not be read out. */}
      <div className="contents" aria-live="polite">
        {preview && (
          <section className="preview">
            <h3>{translate('Preview')}</h3>
            {preview.replies.map((reply, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they stay as they are
              <p key={place} dir="auto" className="preview-reply">
                {reply.text}
              </p>
            ))}
            <Trace entries={preview.trace} />
          </section>
        )}
      </div>
    </EditorModal>
  );
}

/*
 * Shows the chosen files in a dialog where they can be edited, hidden as spoilers, removed,
 * captioned, prepared and sent. MediaComposer ties a Composition to each opening and feeds it the
 * files; Preview draws what its store holds and turns each action into a call on it. Nearly all
 * state lives in that store, and Preview itself only remembers which file is in the editor. Files
 * must be prepared before they can go, so the main button and the Enter key first prepare and then
 * send.
 */
import './compose.css';
import { useEffect, useLayoutEffect, useState } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { MediaEditor } from '@/media/editor/MediaEditor';
import { hasVisualEdits } from '@/media/editor/mediaEdits';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { formatBytes } from '@/ui/format';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { CheckIcon, EditIcon, EncryptedIcon, EyeOffIcon, SendIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { Composition, previewKind } from './composition';
import { FileStrip } from './FileStrip';
import { PreviewStage } from './PreviewStage';
import { QualityChoice } from './QualityChoice';

const CAPTION_LENGTH = 1024;

interface MediaComposerProps extends SendTarget {
  open: boolean;
  files: readonly File[];
  onClose: () => void;
  /** Lets the person pick more files, which join `files`. */
  onAddMore: () => void;
}

/** Shows files before they are sent, with everything that can be done to them. */
export function MediaComposer(props: MediaComposerProps) {
  const { open, files, dialogId } = props;
  const [composition, setComposition] = useState<Composition | null>(null);
  // One composition per opening and dialog, closed by the cleanup. The state is not emptied on
  // closing, so Preview stays mounted with open false until the next opening replaces the
  // composition. As a layout effect it runs before the browser paints, so the dialog does not
  // appear a frame late.
  useLayoutEffect(() => {
    if (!open) return;
    const opened = new Composition(dialogId);
    setComposition(opened);
    return () => opened.close();
  }, [open, dialogId]);
  // Apart from the effect above, so that files added later join the same composition. With files
  // among the dependencies there, each addition would close it and start a new one, without the
  // caption and edits made so far. It runs again when the new composition has reached the state.
  useLayoutEffect(() => {
    if (open) composition?.list(files);
  }, [open, composition, files]);
  return composition && <Preview {...props} composition={composition} />;
}

function Preview(props: MediaComposerProps & { composition: Composition }) {
  // What is left over in target is handed to send(). A new prop that is not part of the send
  // target has to be taken out here, as files is, or it would go along.
  const { open, files: _files, onClose, onAddMore, composition, ...target } = props;
  useLanguage();
  const enterSends = useChatPrefsStore((state) => state.enterSends);
  const { items, selected, caption, phase, progress, error } = composition.useStore();
  /** Null once the editor is left. */
  const [edited, setEdited] = useState<File | null>();
  // Starts again whenever the list of items changes, without waiting for the result. An empty list
  // has nothing to prepare.
  useEffect(() => {
    if (items.length > 0) void composition.prepareAhead();
  }, [composition, items]);
  // The selection is a File and is found by identity. If none is selected or it has been removed,
  // the first item is shown; with no items at all this is undefined, which the parts below check
  // for.
  const shown = items.find(({ file }) => file === selected) ?? items[0];
  const isBusy = phase !== null;
  // The length is checked because every() is true for an empty list. One unprepared file among
  // three is enough to make the button say Prepare again.
  const isReady = items.length > 0 && items.every(({ prepared }) => prepared !== null);
  // Counts the prepared size where there is one: a file of 5 MB prepared to 2 MB and an untouched
  // one of 1 MB make 3 MB.
  const total = formatBytes(
    items.reduce((sum, { file, prepared }) => sum + (prepared ?? file).size, 0),
  );
  const editLabel = translate(shown?.kind === 'video' ? 'Edit video' : 'Edit image');

  // The editor takes the place of the whole dialog, and needs the info to be known. At first
  // edited is undefined, which matches no file; once the editor is left it is null, and that
  // difference lets the edit button take the focus only on the way back. The hooks all stand above
  // this return, since their order must be the same in each render.
  if (shown?.info && shown.file === edited) {
    return (
      <Modal
        open={open}
        onClose={() => setEdited(null)}
        size="lg"
        bare
        initialFocus="panel"
        ariaLabel={editLabel}
        className="editor-dialog"
      >
        <MediaEditor
          file={shown.file}
          url={shown.url}
          info={shown.info}
          edits={shown.edits}
          onApply={(edits) => {
            // Passes only the edits, through the same choose() that the quality choice uses, and
            // then leaves the editor. Closing the editor in another way does not call it, so the
            // item keeps its former edits.
            composition.choose(shown, { edits });
            setEdited(null);
          }}
        />
      </Modal>
    );
  }

  // Shared by the button and the caption field. While files are unprepared the first press only
  // prepares them, and a second one sends, with onClose handed to the composition. During either
  // phase the button gives way to Cancel and the field is disabled, so neither can start it again.
  const proceed = () => void (isReady ? composition.send(target, onClose) : composition.prepare());
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      dismissable={!isBusy}
      initialFocus="panel"
      className="send-dialog"
      title={translate('Preview before sending')}
      footer={
        isBusy ? (
          <div className="send-progress">
            <Spinner size={18} />
            <p role="status">
              {translate(phase === 'prepare' ? 'Preparing media…' : 'Sending…')}
              {progress !== null && ` ${formatNumber(progress, { style: 'percent' })}`}
            </p>
            <Button variant="secondary" size="lg" onClick={() => composition.cancel()}>
              {translate('Cancel')}
            </Button>
          </div>
        ) : (
          <>
            {error ? (
              <p role="alert" className="send-error">
                {translate(error)}
              </p>
            ) : (
              <p className="send-note">
                <EncryptedIcon size={16} />
                {target.dialogType === 'channel'
                  ? translate('Ready for this channel')
                  : translate('Protected by this chat’s encryption')}
              </p>
            )}
            <Button
              size="lg"
              leftIcon={isReady ? <SendIcon /> : undefined}
              disabled={items.length === 0}
              onClick={proceed}
            >
              {isReady
                ? translate('Send {0}', [items.length])
                : translate('Prepare {0}', [items.length])}
            </Button>
          </>
        )
      }
    >
      <LeaveQuestion
        // The files themselves are still where they were, and the caption goes back to the message field.
        hasUnsaved={({ by }) =>
          by !== 'dismissing' || items.some(({ edits }) => hasVisualEdits(edits))
        }
        description={translate('Your files have not been sent.')}
      />
      <p className="send-sum">
        {translate('{0} selected', [items.length])}
        <bdi>{total}</bdi>
      </p>
      <PreviewStage item={shown} />
      {shown && shown.kind !== 'file' && (
        <div className="send-tools">
          <button
            type="button"
            className="send-tool"
            aria-pressed={shown.isSpoiler}
            disabled={isBusy}
            onClick={() => composition.toggleSpoiler(shown)}
          >
            <EyeOffIcon size={17} />
            {shown.isSpoiler ? translate('Spoiler on') : translate('Hide as spoiler')}
          </button>
          <button
            type="button"
            className="send-tool"
            // biome-ignore lint/a11y/noAutofocus: whoever leaves the editor is back where it was opened
            autoFocus={edited === null}
            disabled={isBusy || shown.info === null}
            onClick={() => setEdited(shown.file)}
          >
            <EditIcon size={17} />
            {editLabel}
          </button>
        </div>
      )}
      <FileStrip
        items={items}
        selected={shown}
        isDisabled={isBusy}
        onSelect={({ file }) => composition.select(file)}
        onRemove={({ file }) => composition.remove(file)}
        onAddMore={onAddMore}
      />
      {shown && previewKind(shown) !== 'file' && (
        <QualityChoice
          item={shown}
          isDisabled={isBusy}
          onChoose={(choice) => composition.choose(shown, choice)}
        />
      )}
      {shown && !shown.prepared && hasVisualEdits(shown.edits) && (
        <p className="send-note">
          {translate('Edits saved. Prepare to review the finished file.')}
        </p>
      )}
      {isReady && !isBusy && (
        <p className="send-ready">
          <CheckIcon size={16} />
          <span>
            {translate('Ready to send')}
            {' · '}
            <bdi>{total}</bdi>
          </span>
        </p>
      )}
      <FormField label={translate('Caption')}>
        <TextInput
          value={caption}
          maxLength={CAPTION_LENGTH}
          dir={writingDirection(caption)}
          placeholder={translate('Add a caption…')}
          disabled={isBusy}
          spellCheck
          autoComplete="off"
          onChange={({ target: { value } }) => composition.setCaption(value)}
          // As in the message field.
          enterKeyHint={enterSends ? 'send' : undefined}
          onKeyDown={({ key, shiftKey, ctrlKey, metaKey }) => {
            // With enterSends, Enter proceeds unless Shift is held; without it, Ctrl or Cmd must
            // be held too.
            if (key === 'Enter' && (enterSends ? !shiftKey : ctrlKey || metaKey)) proceed();
          }}
        />
      </FormField>
    </Modal>
  );
}

/*
 * Lets a person change the wallpaper and the accent colour of one conversation, with a preview
 * above the controls. The wallpaper is read through a hook and changed through the functions of
 * dialogWallpaper, while the colour lives in local state until it is saved, so the preview can
 * show a colour that the server does not have yet. Presets, uploads, resets and colours go through
 * one helper that marks the dialog as busy and reports failure; slider moves bypass it, so the
 * controls stay usable during a drag. Closing saves a picked colour first.
 */
import './appearance.css';
import { useId, useState } from 'react';
import type { DialogWallpaper } from '@/contract/wallpapers';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { setDialogTheme } from '@/messaging/api/dialogs';
import { Button } from '@/ui/controls/Button';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { ChatColorTab } from './ChatColorTab';
import { chatTheme } from './chatAccent';
import {
  choosePreset,
  moveSettings,
  resetWallpaper,
  uploadWallpaperImage,
  useDialogWallpaper,
} from './dialogWallpaper';
import { WallpaperTab } from './WallpaperTab';
import {
  presetBackgroundStyle,
  wallpaperBackgroundStyle,
  wallpaperSettings,
} from './wallpaperStyles';

/**
 * Tabs are compared by identity below, so both must remain single objects outside the component. A
 * copy with the same id would not count as selected.
 */
const wallpaperTab: Tab = { id: 'wallpaper', label: text('Wallpaper') };
const colorTab: Tab = { id: 'color', label: text('Chat color') };

interface PreviewProps {
  wallpaper: DialogWallpaper | undefined;
  color: string | null;
  isForAll: boolean;
}

function Preview({ wallpaper, color, isForAll }: PreviewProps) {
  // A photo is laid as a layer of its own over the preset background, and without one only the
  // background shows.
  const photo = wallpaperBackgroundStyle(wallpaper);
  return (
    <div className="appearance-preview" {...chatTheme(color)}>
      <div className="appearance-ground" style={presetBackgroundStyle(wallpaper)}>
        {photo && <div style={{ ...photo, height: '100%' }} />}
      </div>
      <p className="preview-bubble">{translate('This is your chat')}</p>
      {isForAll && (
        <p className="preview-bubble preview-own">{translate('Synced for everyone ✨')}</p>
      )}
    </div>
  );
}

interface ChatAppearanceModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  /** As the server has it. */
  currentAccent: string | null;
  /** Who may not change how a group looks chooses a wallpaper for themselves, and no colour. */
  isForOneself: boolean;
}

/** The look of one conversation. */
export function ChatAppearanceModal(props: ChatAppearanceModalProps) {
  const { open, onClose, dialogId, currentAccent, isForOneself } = props;
  useLanguage();
  const panelId = useId();
  // Hooks cannot be called conditionally, so a closed dialog passes 0 in place of the id.
  const wallpaper = useDialogWallpaper(open ? dialogId : 0);
  const [chosenTab, setTab] = useState(wallpaperTab);
  // Derived on each render rather than stored: somebody who loses the right while on the colour
  // tab falls back to the wallpaper at once.
  const tab = isForOneself ? wallpaperTab : chosenTab;
  const [isWantedForAll, setForAll] = useState(true);
  const isForAll = isWantedForAll && !isForOneself;
  const [isBusy, setBusy] = useState(false);
  const [color, setColor] = useState(currentAccent);
  const [shownFor, setShownFor] = useState({ open, currentAccent });
  // Adjusts state during rendering, so no frame shows the old colour. It runs when the dialog
  // opens or closes and when the server's accent changes; recording the new pair first keeps it
  // from repeating endlessly.
  if (shownFor.open !== open || shownFor.currentAccent !== currentAccent) {
    setShownFor({ open, currentAccent });
    setColor(currentAccent);
  }

  // Gives false when the work failed, so callers can undo or stay silent. It relies on attempt
  // reporting a failure as false instead of throwing, since the busy mark is cleared only after it
  // returns.
  async function run(failure: string, work: () => Promise<unknown>): Promise<boolean> {
    setBusy(true);
    const isDone = await attempt(failure, work);
    setBusy(false);
    return isDone;
  }

  async function saveColor(chosen: string | null) {
    // Shown before the server has agreed. If saving fails, the colour returns to the accent known
    // when the save began.
    setColor(chosen);
    const isDone = await run(text('Could not update chat color'), async () => {
      await setDialogTheme(dialogId, chosen);
      // Reached only after the server has accepted the colour. It is not awaited, so the dialog
      // stops being busy without waiting for it.
      void dialogChanged(dialogId, { themeAccent: chosen });
    });
    if (isDone)
      toast.success(chosen ? text('Chat color updated for everyone') : text('Chat color reset'));
    else setColor(currentAccent);
  }

  /** A colour of one's own is saved once it has been chosen, not while the finger looks for it. */
  function savePicked() {
    // Closing may follow right after a pick that is already being saved; the busy check prevents a
    // second request. An unchanged colour sends nothing, and null is skipped too, so clearing a
    // colour has to go through saveColor directly.
    if (!isBusy && color !== null && color !== currentAccent) void saveColor(color);
  }

  async function upload(file: File) {
    // The settings of the present wallpaper go along with the file, so a new photo starts with the
    // same ones.
    const isDone = await run(text('Upload failed'), () =>
      uploadWallpaperImage(dialogId, file, wallpaperSettings(wallpaper), isForAll),
    );
    if (isDone) toast.success('Wallpaper updated');
  }

  return (
    <Modal
      open={open}
      onClose={() => {
        // Must come before onClose: once open changes, the colour is set back to currentAccent and
        // an unsaved pick would be lost.
        savePicked();
        onClose();
      }}
      title={translate('Chat appearance')}
      size="sm"
      initialFocus="panel"
      footer={
        <>
          {tab === wallpaperTab && (
            <Button
              variant="ghost"
              disabled={isBusy}
              onClick={() => run(text('Could not reset'), () => resetWallpaper(dialogId))}
            >
              {translate('Reset wallpaper')}
            </Button>
          )}
          <Button
            onClick={() => {
              // This button calls the parent's onClose itself and does not pass through the
              // handler of the Modal, so it has to save the pick as well.
              savePicked();
              onClose();
            }}
          >
            {translate('Done')}
          </Button>
        </>
      }
    >
      <div className="chat-appearance">
        <Preview wallpaper={wallpaper} color={color} isForAll={!isForOneself} />
        {!isForOneself && (
          <TabBar
            label={translate('Chat appearance')}
            tabs={[wallpaperTab, colorTab]}
            selected={tab}
            onSelect={setTab}
            controls={panelId}
          />
        )}
        <div
          id={panelId}
          className="chat-appearance"
          role="tabpanel"
          aria-label={translate(tab.label)}
        >
          {tab === wallpaperTab ? (
            <WallpaperTab
              wallpaper={wallpaper}
              isBusy={isBusy}
              isForAll={isForAll}
              onForAll={isForOneself ? undefined : setForAll}
              onPreset={(id) =>
                run(text('Could not set wallpaper'), () => choosePreset(dialogId, id, isForAll))
              }
              onPhoto={upload}
              onMove={(settings) => moveSettings(dialogId, settings, isForAll)}
            />
          ) : (
            <ChatColorTab
              color={color}
              isBusy={isBusy}
              onPick={setColor}
              onPicked={savePicked}
              onSave={saveColor}
            />
          )}
        </div>
      </div>
    </Modal>
  );
}

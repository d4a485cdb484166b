import { type ClipboardEvent, useEffect, useRef, useState } from 'react';
import { useSheet } from '@/conversation/composer/useSheet';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { FileChooser } from '@/ui/forms/FileChooser';
import { lazyPart } from '@/ui/overlays/lazyPart';

const loadPreview = () => import('@/media/compose/MediaComposer');
const MediaComposer = lazyPart(async () => ({ default: (await loadPreview()).MediaComposer }));
const CameraCapture = lazyPart(async () => ({
  default: (await import('@/media/camera/CameraCapture')).CameraCapture,
}));

function add(files: readonly File[]): void {
  const { pendingMediaFiles, setPendingMediaFiles } = useChatUiStore.getState();
  if (files.length > 0) setPendingMediaFiles([...pendingMediaFiles, ...files]);
}

/** What is pasted as files. Cells of a spreadsheet come as text and as a picture of it: they are text. */
function pastedFiles({ clipboardData }: ClipboardEvent): readonly File[] {
  const isText = ['text/plain', 'text/html'].every((type) => clipboardData.types.includes(type));
  return isText ? [] : [...clipboardData.files];
}

/** Files that are pasted wait to be sent; words go into the field. */
export function pasteFiles(event: ClipboardEvent): void {
  const files = pastedFiles(event);
  if (files.length === 0) return;
  event.preventDefault();
  add(files);
}

const showAlone = (file: File) => useChatUiStore.getState().setPendingMediaFiles([file]);
/** While people choose or take a photo. Whoever pressed Escape before the preview was there left the conversation. */
const fetchPreview = () => void loadPreview().catch(() => undefined);
const clear = () => useChatUiStore.getState().setPendingMediaFiles([]);

/** Files that were picked, pasted, dropped or taken here, and their preview before they are sent. */
export function useWaitingFiles(target: SendTarget) {
  const { dialogId, dialogType, peerPublicKey, peerPqPublicKey, peerUserId } = target;
  const files = useChatUiStore((state) => state.pendingMediaFiles);
  const isOpen = files.length > 0;
  const [wasOpened, setWasOpened] = useState(false);
  if (isOpen && !wasOpened) setWasOpened(true);
  const camera = useSheet();
  const chooser = useRef<HTMLInputElement>(null);
  // They were meant for this conversation, not for the next one.
  useEffect(() => clear, []);

  const choose = (accept: string) => () => {
    if (chooser.current === null) return;
    fetchPreview();
    chooser.current.accept = accept;
    chooser.current.click();
  };
  const chooseMedia = choose('image/*,video/*');
  return {
    openCamera: () => {
      fetchPreview();
      camera.open();
    },
    chooseMedia,
    chooseFiles: choose(''),
    chooseMusic: choose('audio/*'),
    preview: (
      <>
        <FileChooser ref={chooser} multiple onChoose={(_, all) => add(all)} />
        {camera.wasOpened && (
          <CameraCapture open={camera.isOpen} onClose={camera.close} onCapture={showAlone} />
        )}
        {wasOpened && (
          <MediaComposer
            dialogId={dialogId}
            dialogType={dialogType}
            peerPublicKey={peerPublicKey}
            peerPqPublicKey={peerPqPublicKey}
            peerUserId={peerUserId}
            open={isOpen}
            files={files}
            onClose={clear}
            onAddMore={chooseMedia}
          />
        )}
      </>
    ),
  };
}

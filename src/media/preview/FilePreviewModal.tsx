/*
 * Shows a file in a dialog: a PDF in a frame, text as it is, sound in a player, and a card with a
 * download link for the rest. The name's extension and the message type choose the way. PDF and
 * text are fetched first by useReading; when that yields null, they end at the same card as
 * unknown files.
 */
import { useEffect, useState } from 'react';
import type { MessageType } from '@/contract/messages';
import { translate, useLanguage } from '@/i18n/translate';
import { fileExtension } from '@/media/load/savedName';
import { isAudioMessageType } from '@/media/payload/mediaPayload';
import { Spinner } from '@/ui/controls/Spinner';
import { Modal } from '@/ui/overlays/Modal';
import { DocumentCard } from './DocumentCard';
import './preview.css';
import { createPdfUrl, readText } from './readPreview';

const textPreviewExtensions = 'txt md json csv log xml yaml yml js ts tsx css'.split(' ');
const audioFileExtensions = 'mp3 m4a aac wav ogg opus flac'.split(' ');

interface FilePreviewModalProps {
  open: boolean;
  url: string;
  fileName: string | null;
  fileSize: number | null;
  mediaType: MessageType;
  onClose: () => void;
}

export function FilePreviewModal(props: FilePreviewModalProps) {
  const { open, fileName, onClose } = props;
  useLanguage();
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      title={<bdi>{fileName ?? translate('File preview')}</bdi>}
    >
      <Preview {...props} />
    </Modal>
  );
}

/** Something that is read from the file first; null when that has failed. */
function useReading(
  read: ((url: string, signal: AbortSignal) => Promise<string | null>) | null,
  url: string,
  open: boolean,
): string | null | undefined {
  // The url is kept beside the value, to tell whose content it is once another file is shown.
  const [result, setResult] = useState<{ url: string; value: string | null }>();
  useEffect(() => {
    if (read === null || !open) return;
    const controller = new AbortController();
    const { signal } = controller;
    let made: string | null = null;
    read(url, signal).then(
      (value) => {
        made = value;
        if (!signal.aborted) setResult({ url, value });
      },
      () => signal.aborted || setResult({ url, value: null }),
    );
    // Runs when the file changes, the dialog closes or the component goes. An object URL holds its
    // data in memory until it is revoked; plain text has nothing to give back.
    return () => {
      controller.abort();
      if (made?.startsWith('blob:')) URL.revokeObjectURL(made);
    };
  }, [read, url, open]);
  // Undefined means still waiting. On the first render with a new url the state still has the old
  // file's content, and this comparison holds it back.
  return result?.url === url ? result.value : undefined;
}

function Preview({ open, url, fileName, fileSize, mediaType }: FilePreviewModalProps) {
  const extension = fileExtension(fileName);
  const isPdf = extension === 'pdf';
  const isAudio = isAudioMessageType(mediaType) || audioFileExtensions.includes(extension);
  // Sound goes before text: a voice message named notes.txt is played, not read. A PDF extension
  // goes before both, as it is asked for first below.
  const isText = !isAudio && textPreviewExtensions.includes(extension);
  // Both readers are functions of a module and stay the same between renders. One written inline
  // would be new each time, and the effect would abort and fetch again on every render.
  const content = useReading(isPdf ? createPdfUrl : isText ? readText : null, url, open);
  if (isPdf || isText) {
    if (content === undefined) {
      return (
        <div className="preview-waiting">
          <Spinner />
        </div>
      );
    }
    // An empty text file gives an empty string, not null, and so is shown as an empty page rather
    // than as the card.
    if (content !== null) {
      return isPdf ? (
        <iframe
          className="preview-pdf"
          src={content}
          title={fileName ?? translate('PDF preview')}
        />
      ) : (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
        <pre className="preview-text" dir="auto" tabIndex={0}>
          {content}
        </pre>
      );
    }
  } else if (isAudio) {
    // biome-ignore lint/a11y/useMediaCaption: nobody has written captions for what people send
    return <audio className="preview-audio" src={url} controls preload="metadata" />;
  }
  return <DocumentCard fileName={fileName} fileSize={fileSize} url={url} />;
}

/*
 * Brings together the preview, the tools and the history of edits for one photo or video. The
 * tools change a `MediaEdits` record through `change`; the stage draws that record, and Apply
 * hands it to the parent. Words still being typed live outside the history and are merged into
 * `result`, which is what gets applied. On the crop tab the stage shows the whole frame instead,
 * with `CropBox` over it.
 */
import './editor.css';
import { useContext, useState } from 'react';
import { text } from '@/i18n/text';
import { localDigits, translate, useLanguage } from '@/i18n/translate';
import { guessFileMime } from '@/media/payload/guessFileMime';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { BrushIcon, CropIcon, FilmIcon, SlidersIcon, TypeIcon, UndoIcon, XIcon } from '@/ui/icons';
import { DialogContext } from '@/ui/overlays/Dialog';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { CropBox } from './CropBox';
import { cropFromDisplay, cropToDisplay } from './cropGeometry';
import { EditorStage } from './EditorStage';
import { unreadablePhoto } from './exportEditedImage';
import {
  croppedSize,
  defaultMediaEdits,
  type FramePoint,
  fullFrame,
  type MediaEdits,
  type MediaInfo,
  mediaOutputSize,
} from './mediaEdits';
import { reframe } from './reframe';
import { CropTools } from './tools/CropTools';
import { DrawTools } from './tools/DrawTools';
import { LightTools } from './tools/LightTools';
import { newPen, type Pen } from './tools/PenColors';
import { TextTools } from './tools/TextTools';
import { TrimTools } from './tools/TrimTools';
import { VideoTransport } from './tools/VideoTransport';
import { addTypedText, noTypedText } from './typedText';
import { useEditHistory } from './useEditHistory';
import { usePreviewPhoto } from './usePreviewPhoto';
import { usePreviewVideo } from './usePreviewVideo';

const MOST_STROKES = 80;
const MOST_POINTS = 2000;

/**
 * The first tab is the one that is open at the start; `trim` is offered for videos only.
 */
const tabs = [
  { id: 'crop', label: text('Crop & rotate'), icon: CropIcon },
  { id: 'light', label: text('Filters & light'), icon: SlidersIcon },
  { id: 'draw', label: text('Draw'), icon: BrushIcon },
  { id: 'text', label: text('Text'), icon: TypeIcon },
  { id: 'trim', label: text('Trim & sound'), icon: FilmIcon },
] as const satisfies readonly Tab[];

interface MediaEditorProps {
  file: File;
  /** An object address of the file. */
  url: string;
  info: MediaInfo;
  edits: MediaEdits;
  onApply: (edits: MediaEdits) => void;
}

/** While somebody crops, the whole frame is in view, and nothing lies on it. */
function withoutCrop({ resize: _resize, ...edits }: MediaEdits): MediaEdits {
  // Rotation, flips, filter and light stay, so the frame under the crop box still looks like the
  // result in those respects.
  return { ...edits, crop: fullFrame, strokes: [], texts: [] };
}

function addPoint(edits: MediaEdits, point: FramePoint, pen: Pen, isStart: boolean): MediaEdits {
  const { strokes } = edits;
  if (isStart) {
    // Returning the same object tells that nothing was added.
    if (strokes.length >= MOST_STROKES) return edits;
    // The pen is copied into the stroke, so choosing another pen later leaves strokes already
    // drawn as they are.
    return { ...edits, strokes: [...strokes, { points: [point], ...pen }] };
  }
  const last = strokes.at(-1);
  if (!last || last.points.length >= MOST_POINTS) return edits;
  // Builds new arrays instead of pushing, because earlier records may still be held by the history
  // and must not change with this one.
  const longer = { ...last, points: [...last.points, point] };
  return { ...edits, strokes: [...strokes.slice(0, -1), longer] };
}

/**
 * Changes one photo or video, in a dialog of its own. The file itself stays as it is: what is applied is a record of the
 * changes.
 */
export function MediaEditor(props: MediaEditorProps) {
  const { file, url, info, onApply } = props;
  useLanguage();
  const dialog = useContext(DialogContext);
  const { edits, canUndo, beginStep, change, undo } = useEditHistory(props.edits);
  const isVideo = guessFileMime(file).startsWith('video/');
  const [tab, setTab] = useState<(typeof tabs)[number]>(tabs[0]);
  // Width to height in pixels; null leaves the shape free.
  const [ratio, setRatio] = useState<number | null>(null);
  const [pen, setPen] = useState<Pen>(newPen);
  const [isDrawing, setDrawing] = useState(false);
  const [typed, setTyped] = useState(noTypedText);
  /** Words are on the picture as soon as they are typed. */
  const result = addTypedText(edits, typed, pen.color);

  // Hooks must run in the same order with each render, so both are called for either kind of file;
  // null stands for no photo.
  const photo = usePreviewPhoto(isVideo ? null : file, url, info);
  const video = usePreviewVideo(info, edits);
  // Null while the photo loads and also after it failed; `error` tells the two apart.
  const opened = photo === 'failed' ? null : photo;
  // The video element exists only after the first render, so this can be null at first. The stage
  // gets no source before `isReady`.
  const source = isVideo ? video.element.current : (opened?.source ?? null);
  const isReady = isVideo ? video.isReady : opened !== null;
  const error = photo === 'failed' ? unreadablePhoto : video.error;

  const isCropping = tab.id === 'crop';
  // `edits.crop` lies in the source as it was before turning, while `CropBox` works in the frame
  // as it is shown. The crop therefore passes through `cropToDisplay` on its way in and
  // `cropFromDisplay` on its way back, with these same three values.
  const { rotation, flipX, flipY } = edits;
  const shown = isCropping ? withoutCrop(edits) : result;
  // While cropping, this is the whole frame, and its shape turns a ratio of pixels into the ratio
  // of fractions that `CropBox` expects: 1:1 over 400 × 300 gives 1 / (400 / 300) = 0.75.
  const frame = croppedSize(info, shown);
  // Measured from `edits` and not from `shown`, so the header tells the size after cropping even
  // while the whole frame is in view.
  const size = mediaOutputSize(info, edits);

  function draw(point: FramePoint, isStart: boolean) {
    // With 80 strokes there, a new press adds none. Without this flag, the moves after it would
    // make the 80th stroke longer.
    if (isStart) setDrawing(edits.strokes.length < MOST_STROKES);
    // `isDrawing` changes only with the next render, so the first point has to pass by `isStart`.
    if (isStart || isDrawing) change((now) => addPoint(now, point, pen, isStart));
  }

  // `beginStep` runs in the capture phase, before the handlers of the tools, so whatever a press
  // changes belongs to its own step. One click calls it at least twice, on pointer down and on
  // click, so a step without changes must not need an undo. `LeaveQuestion` is told of unsaved
  // work when there is something to undo or words were typed, and for any way of leaving other
  // than `dismissing`.
  return (
    <div
      className="editor"
      onPointerDownCapture={beginStep}
      onKeyDownCapture={beginStep}
      onClickCapture={beginStep}
    >
      <LeaveQuestion hasUnsaved={({ by }) => by !== 'dismissing' || canUndo || result !== edits} />
      <header className="editor-head">
        <IconButton label={translate('Cancel')} onClick={dialog?.dismiss}>
          <XIcon />
        </IconButton>
        <div>
          <h2 className="dialog-title">
            {isVideo ? translate('Edit video') : translate('Edit image')}
          </h2>
          <bdi dir="ltr">{localDigits(`${size.width} × ${size.height} px`)}</bdi>
        </div>
        <IconButton label={translate('Undo')} disabled={!canUndo} onClick={undo}>
          <UndoIcon />
        </IconButton>
      </header>
      <EditorStage
        source={isReady ? source : null}
        sourceInfo={opened?.info ?? info}
        info={info}
        edits={shown}
        isPlaying={video.isPlaying}
        revision={video.seeks}
        onFrame={video.checkEnd}
        onDraw={tab.id === 'draw' && isReady ? draw : undefined}
      >
        {isVideo && (
          <video
            ref={video.element}
            className="editor-source"
            src={url}
            muted
            playsInline
            preload="auto"
            tabIndex={-1}
            aria-hidden="true"
            {...video.handlers}
          />
        )}
        {isCropping && isReady && (
          <CropBox
            crop={cropToDisplay(edits.crop, rotation, flipX, flipY)}
            ratio={ratio && ratio / (frame.width / frame.height)}
            onStart={beginStep}
            onChange={(rect) =>
              change((now) =>
                reframe(now, { crop: cropFromDisplay(rect, rotation, flipX, flipY) }, info),
              )
            }
          />
        )}
        {!isReady && !error && (
          <p className="editor-wait">
            <Spinner />
            {translate('Loading preview…')}
          </p>
        )}
      </EditorStage>
      {error && (
        <p role="alert" className="editor-error">
          {translate(error)}
        </p>
      )}
      {isVideo && <VideoTransport video={video} info={info} edits={edits} />}
      <TabBar
        label={translate('Editing tools')}
        tabs={isVideo ? tabs : tabs.filter(({ id }) => id !== 'trim')}
        selected={tab}
        onSelect={setTab}
        controls="editor-tools"
      />
      <div
        id="editor-tools"
        className="editor-tools"
        role="tabpanel"
        aria-label={translate(tab.label)}
      >
        {isCropping && (
          <CropTools
            edits={edits}
            info={info}
            isVideo={isVideo}
            ratio={ratio}
            onRatio={setRatio}
            change={change}
          />
        )}
        {tab.id === 'light' && <LightTools edits={edits} sample={opened?.sample} change={change} />}
        {tab.id === 'draw' && <DrawTools edits={edits} pen={pen} onPen={setPen} change={change} />}
        {tab.id === 'text' && (
          <TextTools
            edits={edits}
            pen={pen}
            onPen={setPen}
            change={change}
            typed={typed}
            onType={setTyped}
          />
        )}
        {tab.id === 'trim' && (
          <TrimTools edits={edits} info={info} change={change} seek={video.seek} />
        )}
      </div>
      <footer className="editor-foot">
        <Button
          variant="secondary"
          onClick={() => {
            // Goes to the defaults, not to the edits the dialog was opened with. It passes through
            // `change` like any other edit.
            change(defaultMediaEdits);
            setRatio(null);
            // Typed words are not part of `edits`; left alone, they would still be in `result`
            // after the reset.
            setTyped(noTypedText);
          }}
        >
          {translate('Reset')}
        </Button>
        <Button disabled={!isReady || error !== ''} onClick={() => onApply(result)}>
          {translate('Apply edits')}
        </Button>
      </footer>
    </div>
  );
}

/*
 * Draws the edited frame on a canvas and reports where somebody draws on it. While the source
 * plays, the effect repaints with each animation frame and calls `onFrame`; otherwise it paints
 * once whenever something it depends on changes. Pointer places go to `onDraw` as fractions of the
 * frame, so they do not depend on how large it is on the screen.
 */
import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useRef } from 'react';
import { type FramePoint, type MediaEdits, type MediaInfo, mediaOutputSize } from './mediaEdits';
import { type FrameSource, renderEditedFrame } from './renderEditedFrame';

const PREVIEW_SIDE = 720;

interface EditorStageProps {
  source: FrameSource | null;
  /** Of the source itself. */
  sourceInfo: MediaInfo;
  /** Of the file; the preview has its shape. */
  info: MediaInfo;
  edits: MediaEdits;
  isPlaying: boolean;
  /** Another picture of the source is there. */
  revision: number;
  onFrame: () => void;
  onDraw: ((point: FramePoint, isStart: boolean) => void) | undefined;
  children: ReactNode;
}

/** The edited frame, drawn as it will be sent. */
export function EditorStage(props: EditorStageProps) {
  const { source, sourceInfo, info, edits, isPlaying, revision, onFrame, onDraw, children } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const { width, height } = mediaOutputSize(info, edits, PREVIEW_SIDE);
  // Holds the newest callback, so that a parent passing a new function with each render does not
  // restart the loop.
  const atFrame = useRef(onFrame);
  useEffect(() => {
    atFrame.current = onFrame;
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a canvas is empty after each change of its size
  useEffect(() => {
    // `revision`, `width` and `height` are not read in this effect but must stay among its
    // dependencies. After a seek the source is the same object with another picture, and a resized
    // canvas has lost its drawing.
    const context = canvas.current?.getContext('2d');
    if (!context || source === null) return;
    let frame = 0;
    const draw = () => {
      renderEditedFrame(context, source, sourceInfo, edits);
      if (!isPlaying) return;
      atFrame.current();
      frame = requestAnimationFrame(draw);
    };
    draw();
    // Stops the old loop before the next effect starts one, and when the stage goes away.
    return () => cancelAnimationFrame(frame);
  }, [source, sourceInfo, edits, isPlaying, revision, width, height]);

  function draw(event: PointerEvent<HTMLElement>, isStart: boolean) {
    // Moves also arrive while the pointer merely hovers; only those with the main button held may
    // draw.
    if (!onDraw || !event.isPrimary || !(event.buttons & 1)) return;
    if (isStart) event.currentTarget.setPointerCapture(event.pointerId);
    const frame = event.currentTarget.getBoundingClientRect();
    // In a frame 300 pixels wide that starts at 100, a pointer at 250 gives 0.5. Capture lets a
    // stroke run past the edge, so values below 0 or above 1 can occur.
    const x = (event.clientX - frame.left) / frame.width;
    const y = (event.clientY - frame.top) / frame.height;
    onDraw({ x, y }, isStart);
  }

  return (
    <div className="editor-stage">
      <div
        className="editor-frame"
        style={{ '--shape': width / height } as CSSProperties}
        data-drawing={onDraw ? true : undefined}
        onPointerDown={(event) => draw(event, true)}
        onPointerMove={(event) => draw(event, false)}
      >
        <canvas ref={canvas} width={width} height={height} />
        {children}
      </div>
    </div>
  );
}

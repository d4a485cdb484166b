import { useRef } from 'react';
import { classNames } from '@/ui/classNames';
import { expressionMediaFormat } from './expressionMediaFormat';
import './expressionMedia.css';
import { ImageArt } from './ImageArt';
import { useCanPlay, useVisible } from './useCanPlay';
import { VectorArt } from './VectorArt';
import { VideoArt } from './VideoArt';

interface ExpressionMediaProps {
  url: string;
  /** A still picture for the time in which the art does not play. */
  poster?: string | undefined;
  mimeType?: string | undefined;
  fileName?: string | undefined;
  animated?: boolean;
  /** Each increase starts the animation again. */
  replay?: number;
  label?: string;
  className?: string;
  onError?: (() => void) | undefined;
}

/** The art of one expression. It moves only while somebody can see it and wants things to move. */
export function ExpressionMedia({
  url,
  poster,
  mimeType = '',
  fileName,
  animated = true,
  replay = 0,
  label = '',
  className,
  onError,
}: ExpressionMediaProps) {
  const box = useRef<HTMLSpanElement>(null);
  const isVisible = useVisible(box);
  const active = useCanPlay(isVisible);
  const format = expressionMediaFormat(mimeType, fileName ?? url);
  const art = { url, poster, animated, active, replay, label, onError };
  return (
    <span
      ref={box}
      className={classNames('expression-media', className)}
      data-playing={animated && active}
      data-format={format}
    >
      {format === 'lottie' && isVisible && <VectorArt key={url} {...art} />}
      {format === 'video' && <VideoArt {...art} />}
      {format === 'image' && <ImageArt {...art} />}
    </span>
  );
}

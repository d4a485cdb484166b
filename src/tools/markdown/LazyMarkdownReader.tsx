import { type ComponentType, useEffect, useState } from 'react';
import { classNames } from '@/ui/classNames';
import type { MarkdownReaderProps } from './MarkdownReader';

let reader: ComponentType<MarkdownReaderProps> | undefined;

/** Screens that are sure to show markdown call this early, so that no text changes its height later. */
export async function loadMarkdownReader(): Promise<void> {
  reader ??= (await import('./MarkdownReader')).MarkdownReader;
}

/** `MarkdownReader`, loaded when it is first shown. Until then, and when it cannot load, the text is plain. */
export function LazyMarkdownReader(props: MarkdownReaderProps) {
  const [Reader, setReader] = useState(() => reader);
  const isMissing = !Reader;
  useEffect(() => {
    if (!isMissing) return;
    let isShown = true;
    loadMarkdownReader().then(
      () => isShown && setReader(() => reader),
      () => undefined,
    );
    return () => {
      isShown = false;
    };
  }, [isMissing]);

  if (Reader) return <Reader {...props} />;
  if (!props.content) return null;
  return (
    <div dir="auto" className={classNames('whitespace-pre-wrap', props.className)}>
      {props.content}
      {props.end}
    </div>
  );
}

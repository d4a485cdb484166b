import { type ReactNode, useId } from 'react';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { trainingSourceLimit } from './scrubTrainingText';

interface SourceFieldProps {
  /** Which message it is, and what becomes of it. */
  children: ReactNode;
  /** For screen readers, which read the rest after it; without it, that is the name. */
  label?: string;
  text: string;
  isDropped: boolean;
  disabled?: boolean;
  onChange: (text: string) => void;
}

/** A text that may leave the device, to be read and corrected first. */
export function SourceField(props: SourceFieldProps) {
  const { children, label, text, isDropped, disabled, onChange } = props;
  const captionId = useId();
  return (
    <li className="train-source" data-dropped={isDropped || undefined}>
      <p id={captionId} className="form-label">
        {children}
      </p>
      <TextArea
        {...(label
          ? { 'aria-label': label, 'aria-describedby': captionId }
          : { 'aria-labelledby': captionId })}
        dir={writingDirection(text)}
        rows={1}
        maxLength={trainingSourceLimit}
        value={text}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value)}
      />
    </li>
  );
}

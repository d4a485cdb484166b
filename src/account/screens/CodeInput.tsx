/*
 * Describes a code field whose digits are held by its parent; rendering the component itself
 * throws.
 */
import type { ReactNode } from 'react';

export interface CodeInputProps {
  value: string;
  onChange: (digits: string) => void;
  onComplete?: (code: string) => void;
  length?: number;
  invalid?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
}

export function CodeInput(_props: CodeInputProps): ReactNode {
  throw new Error('not built yet');
}

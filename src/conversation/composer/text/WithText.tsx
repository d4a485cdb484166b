import type { ReactNode } from 'react';
import { type MessageField, useFieldState } from './useMessageField';

interface WithTextProps {
  field: MessageField;
  children: (text: string) => ReactNode;
}

/** For the few parts that are drawn anew at each key. */
export function WithText({ field, children }: WithTextProps) {
  return children(useFieldState(field, ({ text }) => text));
}

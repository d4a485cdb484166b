import type { Ref } from 'react';

interface FileChooserProps {
  /** The dialog of the browser opens by `click()`. */
  ref: Ref<HTMLInputElement>;
  accept?: string | undefined;
  multiple?: boolean;
  'aria-label'?: string;
  /** Gets the first one, and all of them. */
  onChoose: (file: File, files: readonly File[]) => void;
}

/** Not seen itself: a button of the screen opens it. */
export function FileChooser({ onChoose, ...input }: FileChooserProps) {
  return (
    <input
      {...input}
      type="file"
      hidden
      onChange={({ target }) => {
        const files = [...(target.files ?? [])];
        // So that the same one, corrected meanwhile, can be chosen again.
        target.value = '';
        if (files[0] !== undefined) onChoose(files[0], files);
      }}
    />
  );
}

import { isTextEntryElement } from './viewport';

/** Whether files are being dragged, and not a piece of text or a picture of the page. */
export const holdsFiles = ({ dataTransfer }: Pick<DragEvent, 'dataTransfer'>): boolean =>
  dataTransfer?.types.includes('Files') ?? false;

/** Links from elsewhere are opened in place of the app as well. In a field they are text. */
const isStrayLink = ({ dataTransfer, target }: DragEvent): boolean =>
  dataTransfer?.types.includes('text/uri-list') === true && !isTextEntryElement(target as Element);

function refuse(event: DragEvent): void {
  // Whoever takes files has done so by now.
  if (event.defaultPrevented || !(holdsFiles(event) || isStrayLink(event))) return;
  event.preventDefault();
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
}

/** A browser opens a file or link that is dropped on it, and the app is gone. Gives the way to end it. */
export function refuseDroppedFiles(): () => void {
  window.addEventListener('dragover', refuse);
  window.addEventListener('drop', refuse);
  return () => {
    window.removeEventListener('dragover', refuse);
    window.removeEventListener('drop', refuse);
  };
}

import { parseWorkflowImport, WorkflowError } from '@/bots/workflow/graph';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { saveFile } from '@/lib/saveFile';

const LARGEST_FILE = 64_000;

/**
 * Lets somebody choose the file of a workflow. Null when they close the dialog without a choice; some browsers never
 * tell of that, so that nothing may wait for it.
 */
export function chooseWorkflow(): Promise<File | null> {
  // A new field each time, so that the same file can be chosen again.
  const field = document.createElement('input');
  field.type = 'file';
  field.accept = 'application/json,.json';
  field.hidden = true;
  // Some browsers forget a field that is not on the page while its dialog is open.
  document.body.append(field);
  return new Promise<File | null>((resolve) => {
    field.addEventListener('change', () => resolve(field.files?.[0] ?? null));
    field.addEventListener('cancel', () => resolve(null));
    field.click();
  }).finally(() => field.remove());
}

export async function readWorkflow(file: File): Promise<WorkflowDefinition> {
  if (file.size > LARGEST_FILE) throw new WorkflowError('INVALID_BOT_WORKFLOW');
  return parseWorkflowImport(JSON.parse(await file.text()));
}

/** Saves a workflow as a file that `readWorkflow` reads. */
export function exportWorkflow(handle: string, definition: WorkflowDefinition): void {
  saveFile(`${handle}.json`, JSON.stringify(definition, null, 2), 'application/json');
}

import { apiGet, apiPost } from '@/api/client';
import type { DatasetFormat, ExportRequest, TrainingRecord } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { hexEncode, sha256 } from '@/lib/bytes';
import { isRecord } from '@/lib/ids';

const KEPT_MS = 1000;
const PERSONAL_FILE = 'personal_ai_dataset.jsonl';

export function downloadTrainingFile(
  content: BlobPart,
  name: string,
  type = 'application/jsonl',
): void {
  const address = URL.createObjectURL(new Blob([content], { type }));
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), KEPT_MS);
}

/** Saves the examples as a file that has arrived whole. Gives the id under which the server keeps the export. */
export async function exportTrainingDataset(
  format: DatasetFormat,
  recordIds: readonly TrainingRecord['id'][],
  isPersonal: boolean,
): Promise<string | undefined> {
  const body: ExportRequest = { format, record_ids: [...recordIds] };
  const answer = await apiPost<Response>('/api/training/export', body, { raw: true });
  const file = new Uint8Array(await answer.arrayBuffer());
  if (answer.headers.get('X-Dataset-SHA256') !== hexEncode(await sha256(file))) {
    throw new Error(translate('Dataset checksum verification failed'));
  }
  downloadTrainingFile(file, isPersonal ? PERSONAL_FILE : 'dataset_v1.0.jsonl');
  if (format === 'sharegpt') {
    const info = await apiGet<Record<string, unknown>>('/api/training/dataset-info');
    if (isPersonal) {
      if (!isRecord(info.osmire)) throw new Error('The description of the dataset is incomplete');
      info.osmire.file_name = PERSONAL_FILE;
    }
    const description = JSON.stringify(info, null, 2);
    downloadTrainingFile(description, 'dataset_info.json', 'application/json');
  }
  return answer.headers.get('X-Dataset-Export-Id') ?? undefined;
}

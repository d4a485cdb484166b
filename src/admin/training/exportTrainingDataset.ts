import { apiGet, apiPost } from '@/api/client';
import type { DatasetFormat, ExportRequest, TrainingRecord } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { hexEncode, sha256 } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { saveFile } from '@/lib/saveFile';

const PERSONAL_FILE = 'personal_ai_dataset.jsonl';

/** Saves the examples as a file that has arrived whole. Gives the id under which the server keeps the export. */
export async function exportTrainingDataset(
  format: DatasetFormat,
  recordIds: readonly TrainingRecord['id'][],
  isPersonal: boolean,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const body: ExportRequest = { format, record_ids: [...recordIds] };
  const answer = await apiPost<Response>('/api/training/export', body, { raw: true, signal });
  const file = new Uint8Array(await answer.arrayBuffer());
  if (answer.headers.get('X-Dataset-SHA256') !== hexEncode(await sha256(file))) {
    throw new Error(translate('Dataset checksum verification failed'));
  }
  saveFile(isPersonal ? PERSONAL_FILE : 'dataset_v1.0.jsonl', file, 'application/jsonl');
  if (format === 'sharegpt') {
    const info = await apiGet<Record<string, unknown>>('/api/training/dataset-info', { signal });
    if (isPersonal) {
      if (!isRecord(info.osmire)) throw new Error('The description of the dataset is incomplete');
      info.osmire.file_name = PERSONAL_FILE;
    }
    const description = JSON.stringify(info, null, 2);
    saveFile('dataset_info.json', description, 'application/json');
  }
  return answer.headers.get('X-Dataset-Export-Id') ?? undefined;
}

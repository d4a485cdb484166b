/*
 * Calls the `/api/user` endpoints for the profile, the account details and the data export. Reads
 * and updates go through `answerField` with the name of the field that the caller wants; the image
 * upload and the export hand on the client's own result instead.
 */
import { answerField } from '@/api/answerField';
import { repeatIfLost } from '@/api/askAgain';
import { apiGet, apiPost, apiPut, apiUpload, type UploadOptions } from '@/api/client';
import type { AccountInfo, Profile } from '@/contract/users';

export function getProfile(signal?: AbortSignal): Promise<Profile> {
  return answerField(apiGet('/api/user/profile', { signal }), 'profile');
}

export function updateProfile(fields: Partial<Profile>): Promise<Profile> {
  return answerField(apiPut('/api/user/profile', fields), 'profile');
}

export function postProfileImage(
  file: File,
  kind: 'avatar' | 'banner',
  options?: UploadOptions,
): Promise<{ url: string } | null> {
  const form = new FormData();
  form.append('file', file);
  form.append('type', kind);
  // Passed as a function so that the upload can be started again. The form is built once, so a
  // repeat sends the same file and type.
  return repeatIfLost(() => apiUpload('/api/user/upload-profile-image', form, options));
}

export function getAccountInfo(): Promise<AccountInfo> {
  return answerField(apiGet('/api/user/account-info'), 'account');
}

export function exportAccountData(): Promise<unknown> {
  return apiPost('/api/user/export-data');
}

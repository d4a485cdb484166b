import { isRecord } from '@/lib/isRecord';
import { getCsrfToken, getFreshCsrfToken } from './csrf';
import { ApiError } from './errors';
import { noteServerTime } from './serverTime';

export interface RequestOptions {
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** The response itself instead of its parsed body: for streams and audio. */
  raw?: boolean;
}

export interface UploadOptions {
  onProgress?: (fraction: number) => void;
  signal?: AbortSignal;
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
type UnauthorizedHandler = () => void;

let unauthorizedHandler: UnauthorizedHandler | null = null;
let sessionOfNow: () => unknown = () => null;
let signInCalls = 0;

/**
 * `session` names the session that a request belongs to. An answer that arrives after that session has
 * been replaced says nothing about the new one, and the handler is not called.
 */
export function setUnauthorizedHandler(
  handler: UnauthorizedHandler | null,
  session: () => unknown = () => null,
): void {
  unauthorizedHandler = handler;
  sessionOfNow = session;
}

/** The session that a request sent now belongs to: whoever waits before the next one compares. */
export const sessionOfRequests = (): unknown => sessionOfNow();

/** A wrong password is answered with 401 too: during a sign-in call that must not sign anybody out. */
export async function withoutUnauthorizedHandler<T>(call: () => Promise<T>): Promise<T> {
  signInCalls += 1;
  try {
    return await call();
  } finally {
    signInCalls -= 1;
  }
}

/** Tells the handler when the server knows the session no more under which the call began. */
async function underSession<T>(call: () => Promise<T>): Promise<T> {
  const sentUnder = sessionOfNow();
  try {
    return await call();
  } catch (error) {
    const isRefused = error instanceof ApiError && error.status === 401 && signInCalls === 0;
    if (isRefused && sentUnder === sessionOfNow()) unauthorizedHandler?.();
    throw error;
  }
}

function isCsrfFailure(error: unknown): boolean {
  return (
    error instanceof ApiError &&
    error.status === 403 &&
    isRecord(error.body) &&
    typeof error.body.error === 'string' &&
    error.body.error.toLowerCase().includes('csrf')
  );
}

/** Whatever changes something on the server presents a token, and once more with a new one when it has grown old. */
async function withCsrfToken<T>(call: (token: string | null) => Promise<T>): Promise<T> {
  try {
    return await call(await getCsrfToken());
  } catch (error) {
    if (!isCsrfFailure(error)) throw error;
    return call(await getFreshCsrfToken());
  }
}

async function parseBody(response: Response): Promise<unknown> {
  if (response.status === 204 || response.headers.get('content-length') === '0') return undefined;
  const body = await response.text();
  if (!response.headers.get('content-type')?.includes('application/json')) return body;
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}

/** The server sends no pages: this one is of a network that asks for a sign-in first, or of a gate on the way. */
function isPageInstead(contentType: string | null, status: number): boolean {
  const isTaken = (status >= 200 && status < 300) || status === 401 || status === 403;
  return isTaken && contentType?.toLowerCase().includes('text/html') === true;
}

/** An answer that breaks off half-way is as good as none. */
async function arrived<T>(answer: Promise<T>, signal: AbortSignal | undefined): Promise<T> {
  try {
    return await answer;
  } catch {
    // Browsers differ in what breaks off an answer that has begun.
    if (signal?.aborted) throw signal.reason;
    throw new ApiError(0, undefined, 'Network request failed');
  }
}

async function send(
  method: Method,
  path: string,
  body: unknown,
  options: RequestOptions,
  token: string | null,
): Promise<unknown> {
  const headers: Record<string, string> = { Accept: 'application/json' };
  if (body !== undefined) headers['Content-Type'] = 'application/json';
  if (token !== null) headers['X-CSRF-Token'] = token;
  Object.assign(headers, options.headers);

  const { signal } = options;
  const response = await arrived(
    fetch(path, {
      method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
      credentials: 'include',
      cache: 'no-store',
      signal,
    }),
    signal,
  );
  // Who asks for the response itself looks at its type.
  if (!options.raw && isPageInstead(response.headers.get('content-type'), response.status)) {
    throw new ApiError(0, undefined, 'Network request failed');
  }
  noteServerTime(response.headers.get('Date'));
  if (response.status === 304) throw new ApiError(304, undefined, 'Cached API response was empty');
  if (!response.ok) {
    throw new ApiError(response.status, await parseBody(response).catch(() => undefined));
  }
  return options.raw ? response : arrived(parseBody(response), signal);
}

function request<T>(
  method: Method,
  path: string,
  body: unknown,
  options: RequestOptions = {},
): Promise<T> {
  const sendWith = (token: string | null) => send(method, path, body, options, token);
  return underSession(() =>
    method === 'GET' ? sendWith(null) : withCsrfToken(sendWith),
  ) as Promise<T>;
}

export function apiGet<T>(path: string, options?: RequestOptions): Promise<T> {
  return request('GET', path, undefined, options);
}

export function apiPost<T>(path: string, body?: unknown, options?: RequestOptions): Promise<T> {
  return request('POST', path, body, options);
}

export function apiPut<T>(path: string, body?: unknown, options?: RequestOptions): Promise<T> {
  return request('PUT', path, body, options);
}

export function apiPatch<T>(path: string, body?: unknown, options?: RequestOptions): Promise<T> {
  return request('PATCH', path, body, options);
}

export function apiDelete<T>(path: string, body?: unknown, options?: RequestOptions): Promise<T> {
  return request('DELETE', path, body, options);
}

function sendForm(
  path: string,
  form: FormData,
  options: UploadOptions,
  token: string | null,
): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const { signal, onProgress } = options;
    const aborted = () => new DOMException('Upload aborted', 'AbortError');
    if (signal?.aborted) {
      reject(aborted());
      return;
    }
    // fetch reports no upload progress.
    const xhr = new XMLHttpRequest();
    const abort = () => xhr.abort();
    const lose = () => reject(new ApiError(0, undefined, 'Upload failed'));
    xhr.open('POST', path);
    xhr.withCredentials = true;
    xhr.responseType = 'json';
    xhr.setRequestHeader('Accept', 'application/json');
    if (token !== null) xhr.setRequestHeader('X-CSRF-Token', token);
    xhr.upload.onprogress = (event) => {
      if (event.lengthComputable) onProgress?.(event.loaded / event.total);
    };
    xhr.onload = () => {
      if (isPageInstead(xhr.getResponseHeader('content-type'), xhr.status)) lose();
      else if (xhr.status >= 200 && xhr.status < 300) resolve(xhr.response);
      else reject(new ApiError(xhr.status, xhr.response));
    };
    xhr.onerror = lose;
    xhr.onabort = () => reject(aborted());
    xhr.onloadend = () => signal?.removeEventListener('abort', abort);
    signal?.addEventListener('abort', abort);
    xhr.send(form);
  });
}

/** Multipart POST with progress, under the same token and 401 rules as every other call. */
export function apiUpload<T>(
  path: string,
  form: FormData,
  options: UploadOptions = {},
): Promise<T | null> {
  return underSession(() =>
    withCsrfToken((token) => sendForm(path, form, options, token)),
  ) as Promise<T | null>;
}

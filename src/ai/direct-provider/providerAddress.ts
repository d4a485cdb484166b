import { text } from '@/i18n/text';
import { AiError } from './aiError';

export type AiProtocol = 'anthropic' | 'openai' | 'gemini';

const GEMINI_HOST = 'generativelanguage.googleapis.com';

/** Those that the server lets the page reach without further settings. */
const allowedOrigins = [
  'https://api.anthropic.com',
  'https://api.openai.com',
  `https://${GEMINI_HOST}`,
];

/** The address without slashes at its end; null unless keys and texts are safe on the way there. */
export function normalizeAiBaseUrl(address: string): string | null {
  const baseUrl = address.trim().replace(/\/+$/, '');
  const url = URL.parse(baseUrl);
  if (url === null) return null;
  const isLocal = ['localhost', '127.0.0.1'].includes(url.hostname);
  return url.protocol === 'https:' || (url.protocol === 'http:' && isLocal) ? baseUrl : null;
}

/** Gemini's own host speaks nothing else. */
export function detectAiProtocol(configured: AiProtocol, baseUrl: string): AiProtocol {
  return URL.parse(baseUrl)?.hostname === GEMINI_HOST ? 'gemini' : configured;
}

function geminiEndpoint(baseUrl: string, model: string): string {
  if (/:generateContent$/i.test(baseUrl)) return baseUrl;
  const name = model.trim().replace(/^models\//i, '');
  if (name === '') {
    throw new AiError(text('Add a Gemini model name in Settings → Osmire AI.'));
  }
  const models = /\/v1beta(\/models)?$/i.exec(baseUrl);
  const missing = models === null ? '/v1beta/models' : models[1] === undefined ? '/models' : '';
  return `${baseUrl}${missing}/${encodeURIComponent(name)}:generateContent`;
}

/** Where a request goes. `baseUrl` may hold more or less of the path already. */
export function providerEndpoint(protocol: AiProtocol, baseUrl: string, model: string): string {
  if (protocol === 'gemini') return geminiEndpoint(baseUrl, model);
  const operation = protocol === 'anthropic' ? '/messages' : '/chat/completions';
  const lowerCase = baseUrl.toLowerCase();
  if (lowerCase.endsWith(`/v1${operation}`)) return baseUrl;
  return lowerCase.endsWith('/v1') ? `${baseUrl}${operation}` : `${baseUrl}/v1${operation}`;
}

/** What may keep the page from reaching a provider. The browser itself does not tell. */
export function describeAiReachError(baseUrl: string): string {
  const origin = URL.parse(baseUrl)?.origin ?? baseUrl;
  return allowedOrigins.includes(origin)
    ? `Osmire allows ${origin}. Check the API key, model name, provider availability, and whether the provider permits browser requests.`
    : `The browser could not reach ${origin}. Add that exact HTTPS origin to AI_ALLOWED_ORIGINS on the Osmire server.`;
}

import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { isRecord } from '@/lib/isRecord';
import { safeStorage } from '@/lib/storage';
import { type AiProtocol, detectAiProtocol, normalizeAiBaseUrl } from './providerAddress';

export interface DirectAiConfig {
  baseUrl: string;
  /** Always empty in the stored record: the key is sealed in the vault. */
  apiKey: string;
  model: string;
  protocol: AiProtocol;
  /** Answers messages that arrive. */
  autoAnswer: boolean;
  /** Sends these answers, instead of putting them into the message field. */
  autoSend: boolean;
}

export const DEFAULT_DIRECT_AI_CONFIG: Readonly<DirectAiConfig> = {
  baseUrl: 'https://api.openai.com/v1',
  apiKey: '',
  model: 'gpt-5.6-luna',
  protocol: 'openai',
  autoAnswer: false,
  autoSend: false,
};

const API_KEY_SECRET = 'osmire-ai.api-key';
const storageKey = (userId: number) => `osmire.ai.config.${userId}`;

function readRecord(userId: number): Record<string, unknown> | null {
  try {
    const record: unknown = JSON.parse(safeStorage.get(storageKey(userId)) ?? '');
    return isRecord(record) ? record : null;
  } catch {
    return null;
  }
}

/** The settings without the key. */
export function readAiConfig(userId: number): DirectAiConfig {
  const record = readRecord(userId);
  if (record === null) return { ...DEFAULT_DIRECT_AI_CONFIG };
  const { baseUrl, model, protocol, autoAnswer, autoSend } = record;
  const address = typeof baseUrl === 'string' ? baseUrl : DEFAULT_DIRECT_AI_CONFIG.baseUrl;
  // Records from before there was a choice belong to the one protocol of that time.
  const stored = protocol === 'openai' || protocol === 'gemini' ? protocol : 'anthropic';
  return {
    baseUrl: address,
    apiKey: '',
    model: typeof model === 'string' ? model : DEFAULT_DIRECT_AI_CONFIG.model,
    protocol: detectAiProtocol(stored, address),
    autoAnswer: autoAnswer === true,
    autoSend: autoSend === true,
  };
}

/**
 * Earlier versions stored the key in the clear. It is sealed first and removed from the record only then: a vault
 * that fails would lose it.
 */
async function migrateLegacyApiKey(userId: number): Promise<string | null> {
  const record = readRecord(userId);
  const apiKey = record?.apiKey;
  if (typeof apiKey !== 'string' || apiKey.trim() === '') return null;
  try {
    await setAppSecret(userId, API_KEY_SECRET, apiKey);
    safeStorage.set(storageKey(userId), JSON.stringify({ ...record, apiKey: '' }));
  } catch {
    // The next call tries again.
  }
  return apiKey;
}

export async function loadAiConfig(userId: number): Promise<DirectAiConfig> {
  const config = readAiConfig(userId);
  const sealed = await getAppSecret(userId, API_KEY_SECRET);
  return { ...config, apiKey: sealed ?? (await migrateLegacyApiKey(userId)) ?? '' };
}

export function isAiConfigured({ apiKey, baseUrl }: DirectAiConfig): boolean {
  return apiKey.trim() !== '' && normalizeAiBaseUrl(baseUrl) !== null;
}

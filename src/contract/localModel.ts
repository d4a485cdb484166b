/** What runs the model on the device; server and app must mean the same. */
export const modelRuntime = 'wllama-webgpu';

/** Of a model or of its runtime. The model's also names a folder on the device. */
export const modelVersionPattern = /^[0-9a-z][0-9a-z._-]{0,63}$/;

export interface ModelFile {
  path: string;
  bytes: number;
  /** Hexadecimal, in lower case. */
  sha256: string;
  url: string;
}

export interface ModelManifest {
  schema: 1;
  product: 'osmire-ai';
  version: string;
  publishedAt: string;
  minimumApp: { web: string; androidVersionCode: number };
  platform: 'web';
  runtime: typeof modelRuntime;
  runtimeVersion: string;
  requirements: Record<string, unknown>;
  /** The sum of all files. */
  totalBytes: number;
  files: ModelFile[];
}

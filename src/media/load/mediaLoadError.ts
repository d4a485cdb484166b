import { CodedError } from '@/lib/codedError';

/**
 * `locked`: the keys are not here now. `deferred`: it would take the network, which was not allowed. `missing`: there
 * is no file, or none on this server. `failed`: it cannot be had or opened.
 */
export class MediaLoadError extends CodedError<'locked' | 'deferred' | 'missing' | 'failed'> {
  override readonly name = 'MediaLoadError';
}

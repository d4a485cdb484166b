import { CodedError } from '@/lib/codedError';

export class TogetherError extends CodedError<
  | 'KEYS_MISSING'
  /** The other person's keys are not those that this device has pinned. */
  | 'UNKNOWN_KEYS'
  | 'NOT_RELEASED'
  | 'CONDITIONAL_BINDING_MISMATCH'
  | 'INVALID_MEMORY'
  | 'TOGETHER_LOCKED'
> {
  override readonly name = 'TogetherError';
}

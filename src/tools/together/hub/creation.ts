import type { SendTarget } from '@/messaging/send/sealOutgoing';
import type { NewTogetherItem } from '@/tools/together/sealing/prepareTogetherBody';

/** What the hub gives to the form for something new. */
export interface CreationProps {
  userId: number;
  conversation: SendTarget;
  isBusy: boolean;
  onCreate: (form: NewTogetherItem) => void;
}

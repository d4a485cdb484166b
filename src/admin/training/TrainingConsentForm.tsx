export interface TrainingConsentFormProps {
  dialogId: number;
  /** An example was made. */
  onCreated: () => void;
}

/** Has examples made of what somebody has written in one conversation. */
export function TrainingConsentForm(_: TrainingConsentFormProps) {
  return null;
}

/** The server knows neither the question nor the choices: they travel inside the encrypted message. */
export interface PollRecord {
  id: string;
  dialogId: number;
  /** Null until the message that was sent with the same operation id has arrived. */
  messageId: number | null;
  optionCount: number;
  creatorId: number;
  closedAt: string | null;
  total: number;
  /** By choice. */
  counts: number[];
  myVote: number | null;
}

export interface CreatePollRequest {
  dialogId: number;
  /** Also that of the message which carries the poll. */
  operationId: string;
  /** 2 to 8. */
  optionCount: number;
}

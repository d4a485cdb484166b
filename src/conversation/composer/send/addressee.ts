/** Whom a text is for, when its first word says so: it is a question then, and no message. */
const assistant = /^@osmire(?=$|[\s:,!?])\s*[:,!?]?\s*/i;
const advisor = /^@(?:ai|osmireadvisor)(?=$|\s)\s*/i;

/** The question to the assistant of the conversation; null when the text is for people. */
export function questionToAssistant(text: string): string | null {
  return assistant.test(text) ? text.replace(assistant, '').trim() : null;
}

/** The question to the advisor, who answers in Saved Messages. */
export function questionToAdvisor(text: string): string | null {
  return advisor.test(text) ? text.replace(advisor, '') : null;
}

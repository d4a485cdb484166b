import { useState } from 'react';

/**
 * The server makes one reminder of one id. The same form keeps its id, so that sending it twice makes no second
 * reminder; a changed form, and the next one after a success, get another.
 */
class OperationIds {
  private sent: { form: string; id: string } | null = null;

  idFor(...form: readonly unknown[]): string {
    const written = JSON.stringify(form);
    if (this.sent?.form !== written) this.sent = { form: written, id: crypto.randomUUID() };
    return this.sent.id;
  }

  succeeded(): void {
    this.sent = null;
  }
}

export const useOperationIds = () => useState(() => new OperationIds())[0];

import type { Fault } from '../server/faults.ts';
import type { Device } from './device.ts';

/** What became of something that a person did, as far as they have been told. */
type Outcome = 'done' | 'refused' | 'unknown';

interface LoggedMessage {
  /** Begins every text that the message ever has. */
  mark: string;
  /** Who wrote it, on which device. */
  sailor: Sailor;
  author: string;
  dialogId: number;
  text: string;
  sent: Outcome;
  /** What was asked for last and has not been confirmed. */
  unfinished: 'edit' | 'deletion' | null;
  isDeleted: boolean;
  /** Why the last thing that failed did so. */
  refusal?: string;
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const wasCutOff = (error: unknown) =>
  /context was destroyed|has been closed|navigation|Frame was detached/i.test(String(error));

async function outcomeOf(message: LoggedMessage, work: Promise<unknown>): Promise<Outcome> {
  try {
    await work;
    return 'done';
  } catch (error) {
    message.refusal = String(error).split('\n')[0];
    return wasCutOff(error) ? 'unknown' : 'refused';
  }
}

const isBeingOpened = (line: string) => line.endsWith('(decrypting)');

/** Why nobody should read a message as it stands. */
function becauseOf(message: LoggedMessage | undefined): string {
  if (message?.isDeleted) return ', which was deleted';
  return message?.sent === 'refused' ? `, which was refused: ${message.refusal}` : '';
}

/** Everything that was sent, edited and deleted, by conversation. */
export class StormLog {
  private readonly messages: LoggedMessage[] = [];

  add(sailor: Sailor, dialogId: number): LoggedMessage {
    const author = sailor.name;
    const mark = `#${this.messages.length + 1}.`;
    const message: LoggedMessage = {
      mark,
      sailor,
      author,
      dialogId,
      text: `${mark} from ${author}`,
      sent: 'unknown',
      unfinished: null,
      isDeleted: false,
    };
    this.messages.push(message);
    return message;
  }

  /** How many messages were sent for sure. */
  get size(): number {
    return this.messages.filter(({ sent }) => sent === 'done').length;
  }

  /** What is wrong with the lines that a device shows of a conversation. */
  findFaults(dialogId: number, lines: readonly string[]): string[] {
    const messages = this.messages.filter((message) => message.dialogId === dialogId);
    const lineOf = ({ author, text }: LoggedMessage) => `${author}: ${text}`;
    // Whoever closes a page while it encrypts does not learn what came of it.
    const isPossible = ({ sent, unfinished }: LoggedMessage) =>
      sent === 'unknown' || unfinished === 'deletion';
    const possible = messages.filter(isPossible);
    const sure = messages.filter(
      (message) => message.sent === 'done' && !message.isDeleted && !isPossible(message),
    );
    const known = new Set([...sure, ...possible].map(lineOf));
    const places = new Map(lines.map((line, place) => [line, place]));
    const isOutOfOrder = (message: LoggedMessage, i: number) => {
      const before = sure.slice(0, i).findLast(({ sailor }) => sailor === message.sailor);
      return (
        before && (places.get(lineOf(before)) ?? 0) > (places.get(lineOf(message)) ?? Infinity)
      );
    };
    return [
      ...sure
        .map(lineOf)
        .filter((line) => !places.has(line))
        .map((line) => `lost: ${line}`),
      ...lines
        .filter((line) => !known.has(line))
        .map(
          (line) => `wrong: ${line}${becauseOf(messages.find(({ mark }) => line.includes(mark)))}`,
        ),
      ...lines.filter((line, i) => places.get(line) !== i).map((line) => `doubled: ${line}`),
      ...sure.filter(isOutOfOrder).map((message) => `out of order: ${lineOf(message)}`),
    ];
  }
}

/** One device in the storm. The same random numbers make it do the same things. */
export class Sailor {
  private dialogId: number;
  private readonly own: LoggedMessage[] = [];

  constructor(
    readonly name: string,
    private device: Device,
    private readonly dialogIds: readonly number[],
    private readonly log: StormLog,
    private readonly random: () => number,
  ) {
    this.dialogId = dialogIds[0] as number;
  }

  private pick<Item>(items: readonly Item[]): Item | undefined {
    return items[Math.floor(this.random() * items.length)];
  }

  private async enter(device: Device): Promise<void> {
    this.device = device;
    await device.app.openConversation(this.dialogId);
  }

  private async send(): Promise<void> {
    const message = this.log.add(this, this.dialogId);
    this.own.push(message);
    message.sent = await outcomeOf(message, this.device.app.send(message.text));
  }

  private present(): LoggedMessage[] {
    return this.own.filter(
      ({ dialogId, sent, isDeleted }) =>
        dialogId === this.dialogId && sent === 'done' && !isDeleted,
    );
  }

  private async edit(message = this.pick(this.present())): Promise<void> {
    if (message === undefined || message.unfinished === 'deletion') return;
    message.text = `${message.text}!`;
    message.unfinished = 'edit';
    const outcome = await outcomeOf(message, this.device.app.edit(message.mark, message.text));
    if (outcome === 'done') message.unfinished = null;
  }

  private async delete(message = this.pick(this.present())): Promise<void> {
    if (message === undefined) return;
    message.unfinished = 'deletion';
    const outcome = await outcomeOf(message, this.device.app.deleteMessage(message.mark));
    if (outcome === 'done') Object.assign(message, { isDeleted: true, unfinished: null });
  }

  private async changeConversation(): Promise<void> {
    this.dialogId = this.pick(this.dialogIds) as number;
    await this.enter(this.device);
  }

  private async goOffline(): Promise<void> {
    const context = this.device.page.context();
    await context.setOffline(true);
    for (let i = 0; i < 3; i += 1) await this.act([this.send, this.send, this.edit, this.delete]);
    await context.setOffline(false);
  }

  /** The page goes while it is still at work. */
  private async reload(): Promise<void> {
    const work = this.act([this.send, this.send, this.edit]);
    await wait(this.random() * 100);
    await this.device.page.reload();
    await work;
    await this.enter(this.device);
  }

  private async changeTab(): Promise<void> {
    const before = this.device.page;
    const after = await this.device.openTab();
    // The old one stays open behind it, or is closed in the middle of its work.
    const [other] = before
      .context()
      .pages()
      .filter((page) => page !== before && page !== after.page);
    const work = this.random() < 0.5 ? this.send() : Promise.resolve();
    await wait(this.random() * 100);
    await (other ?? before).close();
    await work;
    await this.enter(after);
  }

  private async act(choices: readonly (() => Promise<void>)[]): Promise<void> {
    await this.pick(choices)?.call(this);
  }

  async sail(until: number): Promise<void> {
    await this.enter(this.device);
    const { send, edit, changeConversation, goOffline, reload, changeTab } = this;
    const often = [send, send, send, send, edit, edit, this.delete, changeConversation];
    // On a busy machine the storm may be over before somebody has begun.
    while (Date.now() < until || this.own.length === 0) {
      await this.act(this.random() < 0.85 ? often : [goOffline, reload, changeTab]);
      await wait(this.random() * 150);
    }
  }

  /** People who were told that something failed try again when the sea is calm. */
  async finish(): Promise<void> {
    for (const dialogId of this.dialogIds) {
      const lines = await this.read(dialogId);
      for (const message of this.present()) {
        const isShown = lines.some((line) => line.includes(message.mark));
        if (message.unfinished === 'edit') await this.edit(message);
        else if (message.unfinished === 'deletion' && isShown) await this.delete(message);
      }
    }
  }

  get unfinishedEdits(): string[] {
    return this.own
      .filter(({ unfinished }) => unfinished === 'edit')
      .map(({ text, refusal }) => `${text}: ${refusal}`);
  }

  /** What this device shows of a conversation, from its first message on. */
  async read(dialogId: number): Promise<string[]> {
    this.dialogId = dialogId;
    await this.enter(this.device);
    while (await this.device.app.scrollUp()) await wait(50);
    let lines = await this.shownLines();
    // Nobody can tell yet which messages these are, and would leave them as they should not stay.
    for (let tries = 0; tries < 50 && lines.some(isBeingOpened); tries += 1) {
      await wait(100);
      lines = await this.shownLines();
    }
    return lines;
  }

  private shownLines(): Promise<string[]> {
    return this.device.messages.evaluateAll((rows) =>
      rows.map(({ textContent, dataset: { status = 'sent' } }) =>
        status === 'sent' ? textContent : `${textContent} (${status})`,
      ),
    );
  }
}
const lose = (path: string): Fault => ({ path, times: 1, kind: 'lose-answer' });
const delay = (path: string, ms: number): Fault => ({ path, times: 3, kind: 'delay', ms });

/** What can go wrong between the devices and the server. */
export const weather: readonly Fault[] = [
  lose('socket:send_message'),
  lose('socket:message_ack'),
  lose('socket:new_message'),
  lose('socket:message_edited'),
  lose('socket:message_deleted'),
  lose('socket:sync_event'),
  lose('/api/chat/messages'),
  lose('/api/e2ee'),
  lose('/api/sync'),
  delay('/api/chat', 400),
  delay('/api/e2ee', 400),
  delay('socket:new_message', 300),
  { path: '/api/e2ee', times: 2, kind: 'refuse', status: 503 },
  { path: '/api/chat', times: 2, kind: 'refuse', status: 500 },
];

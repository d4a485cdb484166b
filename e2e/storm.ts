import type { Locator } from '@playwright/test';
import type { Fault } from '../server/faults.ts';
import { type Device, expect } from './device.ts';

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
}

/**
 * A press that is given up between its two halves leaves the key held down: the next one would count as a repetition,
 * and links would open in tabs of their own.
 */
async function press(field: Locator, key: string, timeout: number): Promise<void> {
  await field.focus({ timeout });
  await field.page().keyboard.press(key);
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Why nobody should read a message as it stands. */
function becauseOf(message: LoggedMessage | undefined): string {
  if (message?.isDeleted) return ', which was deleted';
  return message?.sent === 'refused' ? ', which was refused' : '';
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

/** A conversation, and the name that it has for this person. */
export interface Port {
  dialogId: number;
  title: string;
}

/** Waits for what comes of a button that was pressed. Whoever leaves the page does not learn it. */
type Watch = () => Promise<void>;

/** One device in the storm. The same random numbers make it do the same things. */
export class Sailor {
  private port: Port;
  private readonly own: LoggedMessage[] = [];

  constructor(
    readonly name: string,
    private device: Device,
    private readonly ports: readonly [Port, ...Port[]],
    private readonly log: StormLog,
    private readonly random: () => number,
  ) {
    this.port = ports[0];
  }

  private pick<Item>(items: readonly Item[]): Item | undefined {
    return items[Math.floor(this.random() * items.length)];
  }

  private async enter(device: Device): Promise<void> {
    this.device = device;
    await device.open(this.port.title);
  }

  /** An edit that was not saved goes on where its conversation is opened again. */
  private async leaveEdit(): Promise<void> {
    const field = this.device.field('Message');
    const edited = this.device.field('Edit message');
    await expect(async () => {
      // Where the edit is saved at that moment, Escape would leave the conversation.
      if (await edited.isVisible()) await this.device.button('Cancel').click({ timeout: 1000 });
      await expect(field).toBeVisible({ timeout: 500 });
    }).toPass();
  }

  private async send(): Promise<Watch> {
    const message = this.log.add(this, this.port.dialogId);
    this.own.push(message);
    const { device } = this;
    const field = device.field('Message');
    let isPressed = false;
    // An edit may go on a moment after its conversation was opened, and come back when it could not be saved.
    await expect(async () => {
      await this.leaveEdit();
      // On a busy machine a press may have arrived though nobody was told in time.
      if (isPressed && !(await field.inputValue()).includes(message.mark)) return;
      await field.fill(message.text, { timeout: 2000 });
      // The edit may have taken the field, and the words with it.
      await expect(field).toHaveValue(message.text, { timeout: 2000 });
      isPressed = true;
      await press(field, 'Control+Enter', 2000);
    }).toPass();
    return async () => {
      // Another tab hears a moment later what has left the field.
      const { app } = device.page.isClosed() ? this.device : device;
      const unsent = await app.unsentText(message.dialogId);
      message.sent = unsent.includes(message.mark) ? 'refused' : 'done';
    };
  }

  private present(): LoggedMessage[] {
    return this.own.filter(
      ({ dialogId, sent, isDeleted }) =>
        dialogId === this.port.dialogId && sent === 'done' && !isDeleted,
    );
  }

  /** One of the last, which stand on the screen. */
  private async pickPresent(): Promise<LoggedMessage | undefined> {
    const message = this.pick(this.present().slice(-5));
    const isThere = message && (await this.device.tickOf(message.mark).isVisible());
    return isThere ? message : undefined;
  }

  private async edit(chosen?: LoggedMessage): Promise<Watch | undefined> {
    const message = chosen ?? (await this.pickPresent());
    if (message === undefined || message.unfinished === 'deletion') return;
    message.text = `${message.text}!`;
    message.unfinished = 'edit';
    const { device } = this;
    await device.choose(message.mark, 'Edit');
    await device.field('Edit message').fill(message.text);
    const save = device.button('Save edit');
    await save.click();
    return async () => {
      await expect(save.and(device.page.locator('[aria-disabled=true]'))).toBeHidden();
      if (await save.isHidden()) message.unfinished = null;
      else await this.leaveEdit();
    };
  }

  private async delete(chosen?: LoggedMessage): Promise<Watch | undefined> {
    const message = chosen ?? (await this.pickPresent());
    if (message === undefined) return;
    message.unfinished = 'deletion';
    const { device } = this;
    await device.choose(message.mark, 'Delete');
    await device.button('Delete for everyone').click();
    return async () => {
      const isGone = device.message(message.mark).waitFor({ state: 'hidden', timeout: 1000 });
      const done = () => Object.assign(message, { isDeleted: true, unfinished: null });
      await isGone.then(done, () => undefined);
    };
  }

  private async changeConversation(): Promise<void> {
    this.port = this.pick(this.ports) as Port;
    await this.enter(this.device);
  }

  private async goOffline(): Promise<void> {
    const context = this.device.page.context();
    // What a page has not loaded yet does not come without a network.
    await this.device.app.unsentText(this.port.dialogId);
    if ((await this.device.messages.count()) > 0) {
      const menu = this.device.dialog('Message actions');
      await expect(async () => {
        // A message that leaves takes the menu along, or the key that should have opened it.
        if (await menu.isHidden()) await this.device.openMenu();
        await press(menu, 'Escape', 5000);
      }).toPass();
      await expect(menu).toBeHidden();
    }
    await context.setOffline(true);
    const acts: Promise<void>[] = [];
    for (let i = 0; i < 3; i += 1) {
      const choice = this.pick([this.send, this.send, this.edit, this.delete]);
      const watch = await choice?.call(this);
      const act = watch?.() ?? Promise.resolve();
      acts.push(act);
      // What is written to a group waits for the network. An edit does not.
      await (choice === this.edit ? act : Promise.race([act, wait(500)]));
    }
    await context.setOffline(false);
    await Promise.all(acts);
  }

  /** The page goes while it is still at work. */
  private async reload(): Promise<void> {
    const choice = this.pick([this.send, this.send, this.edit]);
    const watch = await choice?.call(this);
    await wait(this.random() * 100);
    await this.device.page.reload();
    await this.enter(this.device);
    // What was sent leaves all the same.
    if (choice === this.send) await watch?.();
  }

  private async changeTab(): Promise<void> {
    const before = this.device.page;
    const after = await this.device.openTab();
    // The old one stays open behind it, or is closed in the middle of its work.
    const [other] = before
      .context()
      .pages()
      .filter((page) => page !== before && page !== after.page);
    const watch = this.random() < 0.5 ? await this.send() : undefined;
    await wait(this.random() * 100);
    await (other ?? before).close();
    await this.enter(after);
    await watch?.();
  }

  private async act(choices: readonly (() => Promise<unknown>)[]): Promise<void> {
    const watch = await this.pick(choices)?.call(this);
    if (typeof watch === 'function') await watch();
  }

  async sail(until: number): Promise<void> {
    await this.enter(this.device);
    const { send, edit, changeConversation, goOffline, reload, changeTab } = this;
    const often = [send, send, send, send, send, send, edit, edit, this.delete, changeConversation];
    // On a busy machine the storm may be over before somebody has begun.
    while (Date.now() < until || this.own.length === 0) {
      await this.act(this.random() < 0.85 ? often : [goOffline, reload, changeTab]);
      await wait(this.random() * 50);
    }
  }

  /** People who were told that something failed try again when the sea is calm. */
  async finish(): Promise<void> {
    for (const port of this.ports) {
      const lines = await this.read(port.dialogId);
      for (const message of this.present()) {
        const isShown = lines.some((line) => line.includes(message.mark));
        if (message.unfinished === null || !isShown) continue;
        await this.device.scrollTo(message.mark);
        const watch = await (message.unfinished === 'edit'
          ? this.edit(message)
          : this.delete(message));
        await watch?.();
      }
    }
  }

  get unfinishedEdits(): string[] {
    return this.own.filter(({ unfinished }) => unfinished === 'edit').map(({ text }) => text);
  }

  /** What this device has of a conversation, from its first message on. */
  async read(dialogId: number): Promise<string[]> {
    this.port = this.ports.find((port) => port.dialogId === dialogId) ?? this.port;
    await this.enter(this.device);
    const lines = await this.device.app.readStore(dialogId);
    // What a closed page had not sent comes back into the field, and leaves with the words that are typed meanwhile:
    // before them, or on the line that they go on with.
    return lines.flatMap((line) => {
      const [author] = line.split(':', 1);
      return line
        .split(/\n|(?<=\S)(?=#\d+\. )/)
        .map((part, i) => (i === 0 ? part : `${author}: ${part}`));
    });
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

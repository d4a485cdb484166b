/*
 * Plays one scripted act through the app's own interface, in the browser page of whoever performs
 * it. The entry point opens the conversation first, then chooses a handler by the key that the act
 * carries. Handlers click and type as a user would and wait for visible results between steps, so
 * that the next act meets a settled page.
 */
import { expect } from '../e2e/device.ts';
import { makeBoard } from './boards.ts';
import { answerBot, makeBot } from './bots.ts';
import type { Act, Name, Poll } from './conversations.ts';
import type { Person } from './person.ts';
import { meet } from './rooms.ts';

async function sendPhoto(person: Person, photo: string, caption = ''): Promise<void> {
  // Only the camp photo is upright, 900 by 1200; any other name gives 1200 by 900.
  const [width, height] = photo === 'camp' ? [900, 1200] : [1200, 900];
  await person.button('Attach').click();
  await person.pick(person.button('Gallery'), photo, width, height);
  const preview = person.page.getByRole('dialog', { name: person.say('Preview before sending') });
  await preview.getByLabel(person.say('Caption')).fill(caption);
  // The label is a template: "Send {0}" becomes "Send", which is enough because a name given as a
  // string matches part of the button's name.
  const press = (label: string) =>
    preview.getByRole('button', { name: person.say(label).replace('{0}', '').trim() }).click();
  await press('Send {0}');
  await expect(preview).toBeHidden();
}

async function sendVoice(person: Person, milliseconds: number): Promise<void> {
  await person.button('Record voice or video message').click();
  await person.button('Record voice message').press('Enter');
  await expect(person.page.getByRole('dialog').getByRole('status')).toContainText(
    person.say('RECORDING'),
  );
  // Counted only once the status shows that recording runs, so opening the recorder takes nothing
  // away: 5200 gives a little over five seconds.
  await person.page.waitForTimeout(milliseconds);
  await person.button('Stop & preview').press('Enter');
  await person.button('Send message').click();
  await expect(person.page.getByRole('dialog')).toBeHidden();
}

async function remindOf(person: Person, text: string): Promise<void> {
  const row = person.message(text).last();
  await row.getByRole('button', { name: person.say('Create reminder') }).click();
  await person.button('Save reminder').click();
  await expect(row.getByText(person.say('Reminder set'))).toBeVisible();
}

async function takePoll(
  asker: Person,
  { ask, choices, votes }: Poll,
  dialogId: number,
  everybody: (name: Name) => Person,
): Promise<void> {
  await asker.attach('Poll');
  await asker.field('Question').fill(ask);
  for (const [index, choice] of choices.entries()) {
    // The form is taken to open with two fields, so a field is added from index 2 on. Three
    // choices press this button once.
    if (index > 1) await asker.button('Add another choice').click();
    // Without exact, "Choice 1" would also match "Choice 10".
    await asker.page.getByLabel(`Choice ${index + 1}`, { exact: true }).fill(choice);
  }
  await asker.button('Send poll').click();
  // Votes are cast one after another, each in the voter's own page. The number counts from zero: 1
  // is the second choice.
  for (const [name, choice] of votes) {
    const voter = everybody(name);
    await voter.visit(dialogId);
    await voter.page.getByRole('button', { name: choices[choice] }).click();
    await expect(voter.page.getByText(voter.say('Your vote is counted'))).toBeVisible();
  }
}

export async function act(
  who: Person,
  what: Act,
  dialogId: number,
  everybody: (name: Name) => Person,
): Promise<void> {
  await who.visit(dialogId);
  // Has to come first, because the in operator throws on a string.
  if (typeof what === 'string') return who.write(what);
  if ('react' in what) return who.react(what.to, what.react);
  if ('bot' in what) return makeBot(who, what.bot);
  if ('tell' in what) return answerBot(who, what.tell, what.answers);
  if ('meet' in what) return meet([who, ...what.meet.map(everybody)], dialogId, what.recorded);
  if ('photo' in what) return sendPhoto(who, what.photo, what.caption);
  if ('voice' in what) return sendVoice(who, what.voice);
  if ('board' in what) return makeBoard(who, what.board, what.lists);
  if ('remindMeOf' in what) return remindOf(who, what.remindMeOf);
  // A poll is what remains when no key above matched. A new kind of act needs its own test before
  // this line, or the call no longer compiles.
  return takePoll(who, what, dialogId, everybody);
}

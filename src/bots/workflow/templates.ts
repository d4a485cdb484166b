/*
 * Builds the ten starter workflows as plain definitions, ready for the editor. Small helpers make
 * the steps, and linearFlow joins those that run in a single row; flows that branch or have two
 * triggers write out their edges. Texts refer to other steps by id or by memory key, so an id or
 * key has to be changed in the step, the edges and the placeholders together. The tests put every
 * flow through parseWorkflowImport in both languages.
 */
import type { StepType, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import { defaultStepConfig, stepTypes } from './steps.ts';
import { text } from './text.ts';

interface BotTemplate {
  /**
   * Has to differ between templates, as the tests look flows up by it.
   */
  id: string;
  /**
   * English, like the description, whatever language the bot speaks.
   */
  name: string;
  description: string;
  /**
   * Belongs to this template alone: every call of botTemplates builds its steps anew.
   */
  flow: WorkflowDefinition;
}

/**
 * Ids are written by hand, unlike the random ones of createStep, because edges and placeholders
 * such as {{steps.answer.value}} name them. They need to be unique only within a flow, so several
 * flows have a step called reply. Most steps keep the default y and form one row, with x growing
 * by 280 from step to step.
 */
function step(
  id: string,
  type: StepType,
  config: WorkflowStep['config'],
  x: number,
  y = 140,
): WorkflowStep {
  // The settings are taken as they are and not filled up from the defaults: a trigger given only a
  // kind has no command and no minutes.
  return { id, type, title: stepTypes[type].label, position: { x, y }, config };
}

/**
 * Leaving out y passes undefined on, which makes step fall back to its own default of 140.
 */
const reply = (id: string, words: string, x: number, y?: number) =>
  step(id, 'reply', { text: words, buttons: [] }, x, y);

/**
 * Fits only a flow with one trigger at its start. Given both chains of the memory template, it
 * would lead the reply saved into the trigger show, and connectSteps allows no edge into a
 * trigger.
 */
function linearFlow(nodes: WorkflowStep[]): WorkflowDefinition {
  // slice(1) shifts the count by one, so place points to the step before. For start, name and
  // email it gives start to name at place 0 and name to email at place 1. A single step gives no
  // edges. The index is always in range, which the cast tells TypeScript.
  const edges = nodes.slice(1).map(({ id: to }, place) => ({
    from: (nodes[place] as WorkflowStep).id,
    to,
    branch: 'next' as const,
  }));
  // parseWorkflowImport accepts no other version than the number 1.
  return { v: 1, nodes, edges };
}

/** The starter workflows. What their bots say is Persian when asked for; the rest is translated when shown. */
export function botTemplates(persian: boolean): BotTemplate[] {
  // Used for settings that depend on the language, too: the condition of the FAQ looks for "price"
  // or for "قیمت". Placeholders have to be the same in both texts, since their paths are not
  // translated.
  const say = (english: string, inPersian: string) => (persian ? inPersian : english);
  // A function, so that each flow gets a trigger of its own and a change to one flow cannot reach
  // another.
  const onMessage = () => step('message', 'trigger', { kind: 'message' }, 80);
  // In the lead flow, the questions save under the keys name and email, and the record and the
  // thanks read them back as {{memory.name}} and {{memory.email}}; the questions therefore have to
  // come first. The research flow replaces only the prompt of the default AI settings, to hand
  // over what the search found. The board flow starts without a board, which still has to be
  // chosen. The schedule of 1440 minutes is one day.
  return [
    {
      id: 'welcome',
      name: text('Welcome bot'),
      description: text('A friendly /start command and instant replies.'),
      flow: {
        v: 1,
        nodes: [
          step('start', 'trigger', { kind: 'command', command: 'start' }, 100),
          reply(
            'welcome',
            say('Hello {{user.name}}! Welcome.', 'سلام {{user.name}}! خوش آمدید.'),
            380,
          ),
          step('message', 'trigger', { kind: 'message' }, 100, 330),
          reply('reply', say('You said: {{message.text}}', 'پیام شما: {{message.text}}'), 380, 330),
        ],
        edges: [
          { from: 'start', to: 'welcome', branch: 'next' },
          { from: 'message', to: 'reply', branch: 'next' },
        ],
      },
    },
    {
      id: 'lead',
      name: text('Lead collection'),
      description: text('Ask for a name and email, then save a record.'),
      flow: linearFlow([
        step('start', 'trigger', { kind: 'command', command: 'start' }, 80),
        step(
          'name',
          'question',
          { prompt: say('What is your name?', 'نام شما چیست؟'), key: 'name' },
          360,
        ),
        step(
          'email',
          'question',
          { prompt: say('What is your email?', 'ایمیل شما چیست؟'), key: 'email' },
          640,
        ),
        step(
          'record',
          'record',
          {
            fields: [
              { key: 'name', value: '{{memory.name}}' },
              { key: 'email', value: '{{memory.email}}' },
            ],
          },
          920,
        ),
        reply(
          'done',
          say(
            'Thank you {{memory.name}}! We have your details.',
            'ممنون {{memory.name}}! اطلاعات شما ثبت شد.',
          ),
          1200,
        ),
      ]),
    },
    {
      id: 'faq',
      name: text('FAQ assistant'),
      description: text('Route common questions without AI.'),
      flow: {
        v: 1,
        nodes: [
          onMessage(),
          step(
            'check',
            'condition',
            { field: 'message.text', operator: 'contains', value: say('price', 'قیمت') },
            360,
          ),
          reply(
            'yes',
            say('Contact our team for current pricing.', 'برای دریافت قیمت با تیم ما تماس بگیرید.'),
            640,
            80,
          ),
          reply('no', say('How can we help you?', 'چگونه می‌توانیم کمک کنیم؟'), 640, 280),
        ],
        edges: [
          { from: 'message', to: 'check', branch: 'next' },
          { from: 'check', to: 'yes', branch: 'true' },
          { from: 'check', to: 'no', branch: 'false' },
        ],
      },
    },
    {
      id: 'ai',
      name: text('AI chat bot'),
      description: text('Connect messages to Osmire AI with explicit permission.'),
      flow: linearFlow([
        onMessage(),
        step('answer', 'ai', defaultStepConfig('ai'), 360),
        reply('reply', '{{steps.answer.value}}', 640),
      ]),
    },
    {
      id: 'research',
      name: text('AI research assistant'),
      description: text(
        'Search the internet and answer with linked sources. Requires Osmire AI Pro.',
      ),
      flow: linearFlow([
        onMessage(),
        step('search', 'web', defaultStepConfig('web'), 360),
        step(
          'answer',
          'ai',
          {
            ...defaultStepConfig('ai'),
            prompt: '{{message.text}}\nSources: {{steps.search.value}}',
          },
          640,
        ),
        reply('reply', '{{steps.answer.value}}', 920),
      ]),
    },
    {
      id: 'search',
      name: text('Web search bot'),
      description: text('Find public web results and show source links.'),
      flow: linearFlow([
        onMessage(),
        step('search', 'web', defaultStepConfig('web'), 360),
        reply('reply', '{{steps.search.value}}', 640),
      ]),
    },
    {
      id: 'schedule',
      name: text('Scheduled check-in'),
      description: text('Send a recurring update to your bot conversation.'),
      flow: linearFlow([
        step('schedule', 'trigger', { kind: 'schedule', minutes: 1440 }, 80),
        reply('reply', say('Time to review today’s tasks.', 'زمان بررسی کارهای امروز است.'), 360),
      ]),
    },
    {
      id: 'board',
      name: text('Board intake'),
      description: text('Turn incoming messages into cards on an allowed board.'),
      flow: linearFlow([
        onMessage(),
        step('card', 'board', defaultStepConfig('board'), 360),
        reply('reply', say('Your card was added to the board.', 'کارت شما به برد اضافه شد.'), 640),
      ]),
    },
    {
      id: 'webhook',
      name: text('Webhook inbox'),
      description: text('Collect authenticated webhook events as records.'),
      flow: linearFlow([
        step('webhook', 'trigger', { kind: 'webhook' }, 80),
        step('record', 'record', { fields: [{ key: 'event', value: '{{message.text}}' }] }, 360),
        reply('reply', say('Event recorded.', 'رویداد ثبت شد.'), 640),
      ]),
    },
    {
      id: 'memory',
      name: text('Personal notes'),
      description: text('Remember a note and show it on demand.'),
      flow: {
        v: 1,
        nodes: [
          step('save', 'trigger', { kind: 'command', command: 'save' }, 80),
          step('memory', 'memory', { key: 'note', text: '{{message.args}}' }, 360),
          reply('saved', say('Note saved.', 'یادداشت ذخیره شد.'), 640),
          step('show', 'trigger', { kind: 'command', command: 'note' }, 80, 330),
          reply('reply', '{{memory.note}}', 360, 330),
        ],
        edges: [
          { from: 'save', to: 'memory', branch: 'next' },
          { from: 'memory', to: 'saved', branch: 'next' },
          { from: 'show', to: 'reply', branch: 'next' },
        ],
      },
    },
  ];
}

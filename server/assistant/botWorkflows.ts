/*
 * Turns an idea in plain words into a workflow of connected steps and a summary of what the bot
 * will do. An idea of the form “if they ask about this, say that” becomes a branch with two
 * replies. Any other idea is searched for signs, and the steps are gathered in the order in which
 * they run: trigger, questions, board, record, source, reply. Later steps read earlier results
 * through placeholders such as {{memory.name}}, so the keys of the questions must match the keys
 * used there.
 */
import { connectSteps, createStep } from '../../src/bots/workflow/graph.ts';
import type { BotBuildResult } from '../../src/contract/bots.ts';
import type { StepType, WorkflowDefinition, WorkflowStep } from '../../src/contract/botWorkflow.ts';
import { isPersian, plain, type Say, sayIn, shorten } from './language/text.ts';

/**
 * The key names the place in memory where the answer goes, and the signs are tested against the
 * text after plain.
 */
interface Wish {
  key: string;
  signs: RegExp;
  english: string;
  persian: string;
}

/** Questions that the idea has word for word: “How many of you?” */
const QUOTED = /["“«]([^"“”«»\n]{2,200}[?؟])["”»]/g;
const MOST_QUESTIONS = 20;

/** What bots are usually asked to find out. */
const wishes: readonly Wish[] = [
  {
    key: 'name',
    signs: /\bnames?\b|(^| )نام|اسم/u,
    english: 'What is your name?',
    persian: 'نام شما چیست؟',
  },
  {
    key: 'email',
    signs: /\be-?mails?\b|ایمیل/u,
    english: 'What is your email?',
    persian: 'ایمیل شما چیست؟',
  },
  {
    key: 'phone',
    signs: /\b(phone|telephone)\b|تلفن|شماره/u,
    english: 'What is your phone number?',
    persian: 'شماره تلفن شما چیست؟',
  },
  {
    key: 'address',
    signs: /\b(address|city|where they live)\b|نشانی|آدرس|شهر/u,
    english: 'What is your address?',
    persian: 'نشانی شما چیست؟',
  },
  {
    key: 'date',
    signs: /\b(dates?|when|which day|appointments?)\b|تاریخ|چه روزی|نوبت/u,
    english: 'Which day suits you?',
    persian: 'کدام روز برای شما مناسب است؟',
  },
  {
    key: 'request',
    signs: /\b(needs?|wants?|requests?|orders?|problems?|feedback)\b|درخواست|سفارش|مشکل|نیاز|نظر/u,
    english: 'What do you need?',
    persian: 'چه چیزی لازم دارید؟',
  },
];

/**
 * In minutes: a day is 1440 and a week 7 × 1440 = 10,080. The first match wins, so an idea with
 * both “hourly” and “daily” runs each hour.
 */
const intervals: readonly [RegExp, number][] = [
  [/\b(every hour|hourly)\b|هر ساعت/u, 60],
  [
    /\b(every day|daily|each (day|morning|evening)|every (morning|evening))\b|هر روز|روزانه|هر صبح|هر شب/u,
    1440,
  ],
  [/\b(every week|weekly)\b|هر هفته|هفتگی/u, 10_080],
];

/**
 * Adds the steps behind the nodes that are already there and connects each step to the next one.
 * Because the first step is sliced off, the place in the reduced list points to the step before:
 * for a, b, c, b has place 0 and is joined to a, then c has place 1 and is joined to b.
 */
function chain(steps: readonly WorkflowStep[], rest: WorkflowDefinition): WorkflowDefinition {
  const all = { ...rest, nodes: [...rest.nodes, ...steps] };
  return steps
    .slice(1)
    .reduce(
      (flow, { id }, place) => connectSteps(flow, (steps[place] as WorkflowStep).id, id),
      all,
    );
}

/** "If they ask about delivery, say: two days" */
const rule =
  /(?:if|when)\s+(?:\w+\s+){0,2}(?:asks?|says?|writes?)\s+(?:about\s+|for\s+)?["“]?([^"”,:]+?)["”]?\s*,\s*(?:say|answer|reply|tell them)\s*:?\s*["“]?([^"”\n.]+)/i;

/**
 * Takes the match of the rule apart: the first group is what the message must contain, the second
 * what is answered. For “If they ask about delivery, say: two days” these are “delivery” and “two
 * days”.
 */
function answerTo([, asked = '', said = '']: RegExpExecArray, say: Say): WorkflowDefinition {
  const make = maker();
  const trigger = make('trigger', { kind: 'message' });
  const check = make('condition', { operator: 'contains', value: asked.trim() });
  const yes = make('reply', { text: said.trim() });
  const no = make('reply', { text: say('How can we help you?', 'چگونه می‌توانیم کمک کنیم؟') });
  const flow = chain([trigger, check], { v: 1, nodes: [yes, no], edges: [] });
  // At this point the edge from trigger to condition is the sole one. It is marked before the two
  // branches are added, as they need marks of their own.
  const edges = flow.edges.map((edge) => ({ ...edge, branch: 'next' as const }));
  return connectSteps(
    connectSteps({ ...flow, edges }, check.id, yes.id, 'true'),
    check.id,
    no.id,
    'false',
  );
}

/** Steps in the places that the editor would give them. */
function maker() {
  // Counts the steps made by this maker, so a workflow must use one maker throughout; a second one
  // would start again at 0.
  let count = 0;
  return (type: StepType, config: WorkflowStep['config']): WorkflowStep => {
    const step = createStep(type, count);
    count += 1;
    // The given values override the defaults of the step, and what is not given keeps its default.
    // That is why an empty config is enough for some steps.
    return { ...step, config: { ...step.config, ...config } };
  };
}

interface Question {
  key: string;
  prompt: string;
}

/**
 * Questions quoted in the idea replace the usual ones altogether. Otherwise the idea needs both a
 * verb of asking and a sign of the wish: “collect name and email” gives two questions, in the
 * order of the wishes, while “email” alone gives none.
 */
function questionsIn(idea: string, say: Say): Question[] {
  const quoted = [...idea.matchAll(QUOTED)].slice(0, MOST_QUESTIONS);
  if (quoted.length > 0) {
    // Braces are removed because the words are later set beside placeholders and could be read as
    // one. Keys are numbered from 1, as answer_1, answer_2.
    return quoted.map(([, words = ''], place) => ({
      key: `answer_${place + 1}`,
      prompt: words.replace(/[{}]/g, ''),
    }));
  }
  const text = plain(idea);
  const asks = /\b(ask|collect|gather|find out|get)s?\b|بپرس|می ?پرس|جمع|بگیر|دریافت/u.test(text);
  return wishes
    .filter(({ signs }) => asks && signs.test(text))
    .map(({ key, english, persian }) => ({ key, prompt: say(english, persian) }));
}

/**
 * A workflow for an idea in plain words: what it asks, where it puts the answers, and what it says. Null for an idea
 * without a word.
 */
export function buildWorkflow(idea: string): BotBuildResult | null {
  const text = plain(idea);
  // Digits, signs and emoji alone are no idea; one letter of any script is enough.
  if (!/\p{L}/u.test(text)) return null;
  const say = sayIn(isPersian(idea));
  const known = rule.exec(idea);
  // The rule comes first and ends the search, so signs of a schedule, board or record in the same
  // idea are not looked at.
  if (known !== null) {
    return {
      summary: `If a message contains “${known[1]?.trim()}”, the bot answers “${known[2]?.trim()}”.`,
      definition: answerTo(known, say),
    };
  }
  const make = maker();
  const minutes = intervals.find(([signs]) => signs.test(text))?.[1];
  const questions = questionsIn(idea, say);
  const searches = /\b(search|internet|web|research)\b|جستجو|اینترنت/u.test(text);
  const thinks = /\b(ai|smart|intelligent|answer questions|common questions)\b|هوش|پاسخ ?گو/u.test(
    text,
  );
  // A schedule takes precedence over questions as the trigger. Without a schedule, questions wait
  // for the start command, and with neither the bot reacts to messages.
  const steps = [
    minutes !== undefined
      ? make('trigger', { kind: 'schedule', minutes })
      : questions.length > 0
        ? make('trigger', { kind: 'command', command: 'start' })
        : make('trigger', { kind: 'message' }),
    ...questions.map(({ key, prompt }) => make('question', { key, prompt })),
  ];
  // One line for each question, such as “What is your name? {{memory.name}}”; empty if nothing is
  // asked.
  const answers = questions.map(({ key, prompt }) => `${prompt} {{memory.${key}}}`).join('\n');
  const does = questions.map(({ prompt }) => prompt);
  if (/\b(board|card|cards|task list)\b|برد|کارت/u.test(text)) {
    const first = questions.at(-1);
    const title = first === undefined ? '{{message.text}}' : `{{memory.${first.key}}}`;
    steps.push(make('board', { title, description: answers }));
    does.push(say('Adds a card: choose the board.', 'کارتی می‌افزاید: برد را برگزینید.'));
  }
  if (/\b(save|saves|store|record|collect|database)\b|ذخیره|ثبت|جمع/u.test(text)) {
    // Without questions there are no answers in memory, so the text of the message itself is
    // saved.
    const fields =
      questions.length > 0
        ? questions.map(({ key }) => ({ key, value: `{{memory.${key}}}` }))
        : [{ key: 'message', value: '{{message.text}}' }];
    steps.push(make('record', { fields }));
    does.push(say('Saves a record.', 'رکوردی ذخیره می‌کند.'));
  }
  // Without any other sign of what to do, the bot at least answers.
  const hasWork = steps.length > 1 || minutes !== undefined;
  // At most one source is added, and searching wins over AI. A trigger on its own gets the AI
  // step, unless it is a schedule, which can simply send its text.
  const source = searches ? make('web', {}) : thinks || !hasWork ? make('ai', {}) : undefined;
  if (source !== undefined) {
    steps.push(source);
    does.push(
      searches
        ? say('Searches the web.', 'در وب جستجو می‌کند.')
        : say('Asks Osmire AI.', 'از هوش مصنوعی می‌پرسد.'),
    );
  }
  // The reply shows what the source found. Without a source it thanks for the answers, or, when
  // the schedule is the single step so far, repeats the idea as a reminder. Braces are taken out
  // there so that the idea cannot form a placeholder.
  const last =
    source !== undefined
      ? `{{steps.${source.id}.value}}`
      : steps.length > 1
        ? say('Thank you! We have your answers.', 'ممنون! پاسخ‌های شما ثبت شد.')
        : `${say('It is time', 'وقتش است')}: ${shorten(idea, 500).replace(/[{}]/g, '')}`;
  steps.push(make('reply', { text: last }));
  // The result of a source is not known yet, so the summary shows an ellipsis in place of the
  // placeholder.
  does.push(`${say('Says', 'می‌گوید')}: ${source === undefined ? last : '…'}`);
  return {
    summary: does.join('\n'),
    definition: chain(steps, { v: 1, nodes: [], edges: [] }),
  };
}

/*
 * Builds, for each feature, the JSON schema its answer must follow. Small helpers make the pieces,
 * and `answerShape` picks or assembles the whole. Shapes that depend on nothing in the request are
 * built once, while those for suggestions and categories are made anew from the request. The
 * property names must match what `readAnswer` and the client read from the answer.
 */
import type { FeatureRequest } from '@/ai/local-model/workerMessages';
import { optionCount } from './prompts';

type Shape = Readonly<Record<string, unknown>>;

const text = (maxLength: number, minLength = 0): Shape => ({
  type: 'string',
  minLength,
  maxLength,
});
/**
 * Since `record` makes every property required, a value that may be missing is written as null.
 */
const maybe = (shape: Shape): Shape => ({ anyOf: [shape, { type: 'null' }] });
const oneOf = (...values: unknown[]): Shape => ({ enum: values });
const list = (items: Shape, minItems: number, maxItems: number): Shape => ({
  type: 'array',
  items,
  minItems,
  maxItems,
});
/**
 * Every listed property is required and no other is allowed, so a new field becomes mandatory as
 * soon as it is added.
 */
const record = (properties: Readonly<Record<string, Shape>>): Shape => ({
  type: 'object',
  properties,
  required: Object.keys(properties),
  additionalProperties: false,
});

const action = record({
  has_action: { type: 'boolean' },
  chip_label: maybe(text(48)),
  intent: oneOf('REMINDER', 'CALENDAR', 'NOTE', 'CARD_NUM', 'NONE'),
  saved_messages_payload: record({
    target_tab: oneOf('reminders', 'calendar', 'notes', 'vault', 'none'),
    title: maybe(text(100)),
    content: maybe(text(400)),
    datetime: maybe({
      type: 'string',
      pattern: '^[0-9]{4}-[01][0-9]-[0-3][0-9] [0-2][0-9]:[0-5][0-9]$',
    }),
    set_local_alarm: { type: 'boolean' },
  }),
});

const summary = record({
  summary_module: record({
    has_summary: { type: 'boolean' },
    text: maybe(text(220)),
    category: oneOf('urgent', 'normal', 'casual'),
  }),
});

const ambient = record({ ambient_module: record({ status_text: text(120) }) });

const topics = record({ topics: list(text(60, 1), 1, 6) });

/**
 * What the model is held to while it writes, as a JSON schema. Texts have an end there: a small model may otherwise
 * repeat itself until its answer is cut off, and is no JSON any more.
 */
export function answerShape(request: FeatureRequest): Shape | null {
  switch (request.feature) {
    case 'suggest': {
      // Used as both minimum and maximum, so a count of 3 allows exactly three suggestions.
      const count = optionCount(request);
      return record({ suggestions: list(text(400, 1), count, count) });
    }
    case 'action':
      return action;
    case 'summary':
      return summary;
    case 'ambient':
      return ambient;
    case 'categories': {
      // Only ids from the request can be written. The schema still lets one id stand in two
      // categories, which `parseCategories` sorts out.
      const ids = request.messages.map(({ id }) => id);
      const category = record({
        emoji: text(4),
        name: text(80, 1),
        summary: text(220),
        messageIds: list(oneOf(...ids), 1, ids.length),
      });
      return record({ categories: list(category, 1, 6) });
    }
    case 'explore-topics':
      return topics;
    default:
      return null;
  }
}

/*
 * Chooses the settings form for a step by its type. A table maps each type to a function that
 * draws its fields; simple types are written out in the table, and those that look at the config
 * first have a component of their own. The fields read and write the config through the step field
 * context, so a form needs only the name under which a value is kept. Only the service form also
 * needs props, which come from the inspector.
 */
import type { ReactNode } from 'react';
import { stepTypeOf } from '@/bots/workflow/steps';
import type { BotDetail } from '@/contract/bots';
import { conditionOperators, type StepType, triggerKinds } from '@/contract/botWorkflow';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';
import { BoardFields } from './BoardFields';
import { ChoiceField, CodeField, NumberField, type Option, TextField } from './fields';
import { RecordFields, ReplyButtons } from './ListFields';
import { useStepFields } from './stepFieldContext';

/**
 * Looked up with the entries of triggerKinds, so each kind there needs its words here. They go
 * through translate only when drawn, which lets them follow a change of language.
 */
const kindNames = {
  message: text('New message'),
  command: text('Bot command'),
  manual: text('Manual run'),
  schedule: text('Schedule'),
  webhook: text('Webhook'),
};

/**
 * Keyed by the entries of conditionOperators in the same way.
 */
const operatorNames = {
  equals: text('Equals'),
  contains: text('Contains'),
  startsWith: text('Starts with'),
  empty: text('Is empty'),
  greater: text('Greater than'),
  less: text('Less than'),
};

/**
 * Only the words are translated; the value stays as it is, because it is what the step stores.
 */
const translated = (options: readonly (readonly [string, string])[]): Option[] =>
  options.map(([value, label]) => [value, translate(label)]);

function Hint({ children }: { children: ReactNode }) {
  return <p className="step-hint">{children}</p>;
}

/**
 * Changing the kind sends only the kind, and the inspector merges it into the config. A command or
 * interval set earlier therefore survives a switch to another kind and back. The longest interval,
 * 10,080 minutes, is 7 × 24 × 60, or seven days.
 */
function TriggerFields() {
  const { textOf, change, readOnly } = useStepFields();
  const kind = textOf('kind');
  return (
    <>
      <ChoiceField
        label={translate('Start when')}
        value={kind}
        options={translated(triggerKinds.map((key) => [key, kindNames[key]]))}
        disabled={readOnly}
        onChange={(next) => change({ kind: next })}
      />
      {kind === 'command' && (
        <TextField label={translate('Command without /')} name="command" maxLength={32} />
      )}
      {kind === 'schedule' && (
        <NumberField
          label={translate('Every (minutes)')}
          name="minutes"
          fallback={60}
          min={5}
          max={10_080}
          note={translate('Runs in your bot conversation. Minimum 5 minutes.')}
        />
      )}
      {kind === 'webhook' && (
        <Hint>{translate('Generate a webhook token in Permissions after publishing.')}</Hint>
      )}
    </>
  );
}

function ConditionFields() {
  const { textOf, change, variables, readOnly } = useStepFields();
  const field = textOf('field');
  // A missing operator is shown as contains, the same word the step summary falls back to. Nothing
  // is stored until somebody chooses.
  const operator = textOf('operator') || 'contains';
  // The map makes a new array, so the push below does not reach the shared variables. A field
  // whose path is no longer known is added under the path itself; without that, the select would
  // have no option for the stored value.
  const values = variables.map(({ path, label }): Option => [path, label]);
  // The step that gave it is gone.
  if (field !== '' && !variables.some(({ path }) => path === field)) values.push([field, field]);
  // The check for empty needs nothing to compare with, so that field is hidden, but what it holds
  // stays in the config.
  return (
    <>
      <ChoiceField
        label={translate('Value to check')}
        value={field}
        options={values}
        disabled={readOnly}
        onChange={(next) => change({ field: next })}
      />
      <ChoiceField
        label={translate('Rule')}
        value={operator}
        options={translated(conditionOperators.map((key) => [key, operatorNames[key]]))}
        disabled={readOnly}
        onChange={(next) => change({ operator: next })}
      />
      {operator !== 'empty' && (
        <TextField label={translate('Compare with')} name="value" takesValues />
      )}
    </>
  );
}

function AiFields() {
  const { config, change, readOnly } = useStepFields();
  // Only a real true ticks the box. The text 'true', which a file could hold, leaves it empty.
  return (
    <>
      <TextField
        label={translate('AI instructions')}
        name="instructions"
        maxLength={3000}
        lines={3}
      />
      <TextField
        label={translate('AI prompt')}
        name="prompt"
        maxLength={3000}
        lines={3}
        takesValues
      />
      <Checkbox
        checked={config.webSearch === true}
        disabled={readOnly}
        onChange={(webSearch) => change({ webSearch })}
      >
        {translate('Search the web before answering')}
      </Checkbox>
      <Hint>
        {translate(
          'AI requires Osmire AI Pro for the owner and user. Web search also requires the internet permission.',
        )}
      </Hint>
    </>
  );
}

function WebFields() {
  const { textOf, change, readOnly } = useStepFields();
  // Anything but read counts as search, a missing action included, so exactly one of the two
  // fields below is shown.
  const action = textOf('action') === 'read' ? 'read' : 'search';
  // Address and query are kept under separate names, so switching the action loses neither.
  return (
    <>
      <ChoiceField
        label={translate('Internet action')}
        value={action}
        options={translated([
          ['search', text('Search the web')],
          ['read', text('Read a web page')],
        ])}
        disabled={readOnly}
        onChange={(next) => change({ action: next })}
      />
      {action === 'read' ? (
        <TextField label={translate('Public web URL')} name="url" maxLength={2000} takesValues />
      ) : (
        <TextField
          label={translate('Search query')}
          name="query"
          maxLength={500}
          lines={3}
          takesValues
        />
      )}
      <Hint>
        {translate('Grant internet access in Permissions. Results include verified source links.')}
      </Hint>
    </>
  );
}

interface ServiceFieldsProps {
  bot: Pick<BotDetail, 'credentials' | 'approvedHosts'>;
  /**
   * Turns the step into one of another type. A field cannot do this itself, since change reaches
   * only the config.
   */
  onUsePublicPage: () => void;
}

/**
 * The hosts are only listed here, not edited. An empty list joins to an empty string, which falls
 * through to the words for none. The bdi keeps the host names from disturbing the order of a
 * sentence written from right to left.
 */
function ServiceFields({ bot, onUsePublicPage }: ServiceFieldsProps) {
  const { textOf, change, readOnly } = useStepFields();
  const { credentials, approvedHosts } = bot;
  // The empty id stands for no credential. The others show name and host together, which tells
  // apart two with the same name.
  return (
    <>
      <TextField
        label={translate('HTTPS endpoint')}
        name="url"
        maxLength={2000}
        lines={3}
        hint={translate('Only approved hosts. GET requests only. No redirects.')}
      />
      <Button variant="subtle" disabled={readOnly} onClick={onUsePublicPage}>
        {translate('Use public web page instead')}
      </Button>
      <ChoiceField
        label={translate('Private credential')}
        value={textOf('credentialId')}
        options={[
          ['', translate('No credential')],
          ...credentials.map(({ id, name, host }): Option => [id, `${name} · ${host}`]),
        ]}
        disabled={readOnly}
        onChange={(credentialId) => change({ credentialId })}
      />
      <Hint>
        {translate('Approved hosts')}:{' '}
        <bdi>{approvedHosts.join(', ') || translate('None configured')}</bdi>
      </Hint>
    </>
  );
}

/**
 * The Record type makes the compiler ask for an entry as soon as StepType gains a member. The
 * entries are called as plain functions, not drawn as components, so hooks belong in the
 * components they return and not in the entries.
 */
const fields: Readonly<Record<StepType, (props: ServiceFieldsProps) => ReactNode>> = {
  trigger: () => <TriggerFields />,
  reply: () => (
    <>
      <TextField label={translate('Message')} name="text" lines={3} takesValues />
      <ReplyButtons />
    </>
  ),
  // The question can take values of the conversation, while the name for the answer is plain text.
  question: () => (
    <>
      <TextField
        label={translate('Question')}
        name="prompt"
        maxLength={2000}
        lines={3}
        takesValues
      />
      <TextField label={translate('Save answer as')} name="key" maxLength={40} />
      <Hint>
        {translate(
          'The next message resumes this workflow. A new command starts its own workflow.',
        )}
      </Hint>
    </>
  ),
  condition: () => <ConditionFields />,
  value: () => <TextField label={translate('Value')} name="text" lines={3} takesValues />,
  // Keeps its content under text, as reply and value do, and its name under key, as question does.
  memory: () => (
    <>
      <TextField label={translate('Memory name')} name="key" maxLength={40} />
      <TextField label={translate('Value')} name="text" lines={3} takesValues />
    </>
  ),
  // 604,800 seconds are 7 × 24 × 60 × 60, the seven days that the note promises.
  delay: () => (
    <NumberField
      label={translate('Wait (seconds)')}
      name="seconds"
      fallback={60}
      min={1}
      max={604_800}
      note={translate('Maximum 7 days. Runs resume automatically.')}
    />
  ),
  // Values can be inserted into the input only; the code field has no picker.
  python: () => (
    <>
      <TextField label={translate('Python input')} name="input" lines={3} takesValues />
      <CodeField label={translate('Python code')} name="code" />
      <Hint>
        {translate(
          'Define main(data) and return a JSON value. No network, host files or subprocesses. AI can write this step for you.',
        )}
      </Hint>
    </>
  ),
  ai: () => <AiFields />,
  web: () => <WebFields />,
  http: (props) => <ServiceFields {...props} />,
  record: () => <RecordFields />,
  board: () => <BoardFields />,
};

/** What there is to set of a step of this type. */
export function StepFields({ type, ...rest }: ServiceFieldsProps & { type: StepType }) {
  // A type read from a file can be a word outside StepType. A plain lookup of 'constructor' would
  // find an inherited function and call it, so only own entries count, and anything else gets the
  // description of its type.
  if (Object.hasOwn(fields, type)) return fields[type](rest);
  return <Hint>{translate(stepTypeOf({ type }).description)}</Hint>;
}

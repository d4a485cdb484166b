/*
 * Lists what the bot has collected, one article for each record, with its fields as pairs of name
 * and value. The query is keyed by user and bot, and its data and failure reach `TabState`
 * separately, so records already read can stand below an error.
 */
import { useQuery } from '@tanstack/react-query';
import { readFailure } from '@/api/readFailure';
import { botKeys, botsApi } from '@/bots/botsApi';
import { useBotEditor, useEditorState } from '@/bots/editor/state/useBotEditor';
import { formatDateTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { botErrorText } from '@/messaging/bots/botTexts';
import { TabState } from './TabState';

/**
 * Field values are of unknown type. `typeof null` is 'object' too, hence the second check: null
 * and undefined become an empty text, 0 becomes "0", and [1, 2] becomes "[1,2]" instead of "1,2".
 */
const textOf = (value: unknown): string =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '');

/** What the bot has collected for its team. */
export function RecordsTab() {
  useLanguage();
  const { userId } = useBotEditor();
  const botId = useEditorState(({ bot }) => bot.id);
  const reading = useQuery({
    queryKey: botKeys.records(userId, botId),
    queryFn: ({ signal }) => botsApi.records(botId, signal),
    staleTime: 0,
  });
  // Undefined until a first read succeeds, which is how loading is told from an empty list.
  const { data } = reading;
  const error = readFailure(reading);
  return (
    <TabState
      hint={translate(
        'Collected fields are visible to the bot team. Private conversation messages are visible only to the person chatting.',
      )}
      error={error && botErrorText(error)}
      isLoading={data === undefined}
      empty={data?.length === 0 && translate('No records collected yet.')}
    >
      {data?.map(({ id, createdAt, data: fields }) => (
        <article key={id} className="bot-record">
          <h3>{formatDateTime(createdAt)}</h3>
          <dl>
            {Object.entries(fields).map(([name, value]) => (
              <div key={name}>
                <dt dir="auto">{name}</dt>
                <dd dir="auto">{textOf(value)}</dd>
              </div>
            ))}
          </dl>
        </article>
      ))}
    </TabState>
  );
}

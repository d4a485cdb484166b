import type { ExplorePost } from '@/contract/explore';
import { localizePublisherName } from './publisherNames';

const LONGEST_MESSAGE = 5000;

type Source = ExplorePost['sources'][number];

const lines = (...parts: string[]) => parts.filter((part) => part !== '').join('\n');

function inEnglish(post: ExplorePost, content: string, sources: readonly Source[]): string {
  const references = sources.map(
    ({ publisher, title, url }) => `• ${publisher}: ${title}\n  ${url}`,
  );
  return lines(
    `🌟 **${post.title}**`,
    '━'.repeat(24),
    content,
    `🏷️ **Category:** #${post.category_label || post.topic}`,
    references.length > 0 ? `🌐 **References:**\n${references.join('\n')}\n` : '',
    // Without the backslash, the first word of the name would be somebody's user name.
    `🤖 *Authored by \\@${post.sources[0]?.publisher || 'Discovery Desk'} · Osmire Explore*`,
    `🔗 ${location.origin}/explore/`,
  );
}

function inPersian(post: ExplorePost, content: string, sources: readonly Source[]): string {
  const references = sources.map(
    ({ publisher, title }) => `• ${localizePublisherName(publisher)}: ${title}`,
  );
  return lines(
    `**${post.title}**`,
    content,
    `**دسته‌بندی:** ${post.category_label || post.topic}`,
    references.length > 0 ? lines('**منابع:**', ...references) : '',
    '*میز خبر اسمایر اکسپلور*',
  );
}

/**
 * The whole story as Markdown. The search for interests in one's own messages knows shared stories by their last lines,
 * and leaves them out.
 */
export function formatStoryForChat(
  post: ExplorePost,
  isPersian: boolean,
  content = post.content,
  sources: readonly Source[] = post.sources,
): string {
  return (isPersian ? inPersian : inEnglish)(post, content, sources);
}

/** As much of the text as there is room for, up to the end of a paragraph; of a long first one, up to a word. */
function shorten(content: string, room: number): string {
  if (content.length <= room) return content;
  const start = content.slice(0, Math.max(0, room + 1));
  const paragraphEnd = start.lastIndexOf('\n\n');
  if (paragraphEnd > 0) return content.slice(0, paragraphEnd).trimEnd();
  const wordEnd = start.slice(0, -1).lastIndexOf(' ');
  return wordEnd > 0 ? `${content.slice(0, wordEnd)}…` : '';
}

/** The story as one message, which holds less than some stories. Title, sources and the last lines stay. */
export function storyMessage(post: ExplorePost, isPersian: boolean): string {
  let sources: readonly Source[] = post.sources;
  const lengthWith = (content: string) =>
    formatStoryForChat(post, isPersian, content, sources).length;
  while (sources.length > 1 && lengthWith('') > LONGEST_MESSAGE) sources = sources.slice(0, -1);
  // One more for the line break after it.
  const room = LONGEST_MESSAGE - lengthWith('') - 1;
  return formatStoryForChat(post, isPersian, shorten(post.content, room), sources);
}

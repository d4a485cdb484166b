const SITE = /^(?:https?:\/\/)?((?:[\p{L}\p{N}_-]+\.)+\p{L}{2,})(?=[/?#:@]|$)/iu;
/** Marks of formatting, blanks, and letters that nobody sees. */
const betweenLetters = /[\s*~`\\|=\p{Default_Ignorable_Code_Point}]|\b_|_\b/gu;

const hostOf = (address: string) => new URL(address).hostname.replace(/^www\./, '');

/**
 * The site that a link opens, when its words name another one: people go by the words. In "bank.example@evil.example",
 * only what follows the @ is a site.
 */
export function hiddenSite(words: string, href: string): string | null {
  const named = SITE.exec(words.replace(betweenLetters, ''))?.[1];
  if (named === undefined || !/^https?:/.test(href) || !URL.canParse(`https://${named}`))
    return null;
  const site = hostOf(href);
  // "docs.bank.example" belongs to "bank.example".
  return `.${site}`.endsWith(`.${hostOf(`https://${named}`)}`) ? null : site;
}

import type { MainNavDockProps } from '@/ui/controls/MainNavDock';

/** The part of the app that is open beside the list. */
export type Section = NonNullable<MainNavDockProps['active']>;

const paths: readonly [Section, readonly string[]][] = [
  ['explore', ['/explore', '/chat/explore']],
  ['boards', ['/chat/boards']],
  ['zubi', ['/zubi', '/chat/zubi']],
  ['settings', ['/settings']],
];

export function sectionOf(pathname: string): Section {
  const found = paths.find(([, starts]) => starts.some((start) => pathname.startsWith(start)));
  return found?.[0] ?? 'chats';
}

// Padding that takes no room makes a small text as easy to hit as a button.
const reach =
  '-m-2 inline-flex items-center gap-1.5 rounded-sm p-2 pointer-coarse:-my-3.5 pointer-coarse:py-3.5';

/** Large letters leave the longest words whole on a small phone. */
export const pageTitle = 'font-bold text-[min(1.5rem,11vw)] leading-[1.35] tracking-tight';

/** Leads on: to another screen or step. */
export const textLink = `${reach} font-semibold text-accent-ink hover:underline`;
/** Is there for whoever looks for it. */
export const quietLink = `${reach} text-muted hover:text-foreground`;

/** For what is written in Latin letters, also where the page runs from right to left. */
export const latinField = { dir: 'ltr', className: 'rtl:text-end' } as const;

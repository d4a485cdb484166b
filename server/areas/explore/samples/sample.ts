type Language = 'en' | 'fa';

/** Title and text, in Markdown. */
type Wording = readonly [title: string, content: string];

interface SampleStory extends Record<Language, Wording> {
  /** The name of a file in `pictures`. */
  picture?: string;
}

/** A subject with invented stories: the first three stand in the feed, research finds the others. */
export interface SampleSubject {
  /** The interests that it serves, beside its labels. */
  interests: readonly string[];
  label: Record<Language, string>;
  publisher: Record<Language, string>;
  /** The first part of the publisher's address. */
  site: string;
  stories: readonly SampleStory[];
}

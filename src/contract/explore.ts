import * as v from 'valibot';
import { flag, nullableText, readable, text } from './fields.ts';

/** A list whose broken entries are left out. */
const listOf = <Schema extends v.GenericSchema>(entry: Schema) =>
  v.pipe(
    v.fallback(v.array(v.unknown()), []),
    v.transform((entries) => readable(entry, entries)),
  );

const exploreSource = v.object({
  url: v.string(),
  title: text,
  publisher: text,
  /** May be empty. */
  published_at: text,
});

const filled = v.pipe(v.string(), v.nonEmpty());

/** Written by an AI, which forgets a field now and then. */
export const explorePost = v.object({
  id: filled,
  title: filled,
  /** Markdown; its first line may repeat the title. */
  content: filled,
  /** The interest that it was written for. */
  topic: text,
  category_label: text,
  persona_name: text,
  tags: listOf(v.string()),
  language: v.picklist(['en', 'fa']),
  image_url: nullableText,
  /** The most important one first. */
  sources: listOf(exploreSource),
  created_at: text,
  /** A later copy of a post may not tell it; the number that is known stays. */
  likes_count: v.fallback(v.optional(v.number()), undefined),
  liked: flag,
});
/** A story written by AI about one interest, from articles of others. */
export interface ExplorePost extends v.InferOutput<typeof explorePost> {}

/** Some fields of a post. */
export const changedPost = v.partial(explorePost);

export interface ExploreRefreshRequest {
  topics: string[];
  language: string;
  /** Posts that the client has already, at most 300. */
  exclude: string[];
  /** Hosts that the research is limited to; none: all. */
  referenceSites: string[];
  force: true;
}

/** One line of the research stream; one may say several things. */
export interface ExploreRefreshEvent {
  /** The run has failed; nothing follows. */
  error?: string;
  /** The run is over, with so many new posts. */
  done?: boolean;
  generated?: number;
  /** It stopped before it had found everything. */
  partial?: boolean;
  post?: ExplorePost;
  posts?: ExplorePost[];
  /** `planning`, `reading`, or another phase. */
  status?: string;
  /** That is being read. */
  publisher?: string;
  query?: string;
  source_count?: number;
  /** That the sources were found for. */
  topic?: string;
  /** Other sources are used than the ones that were wished. */
  warning?: unknown;
}

export interface ExploreSource {
  url: string;
  title: string;
  publisher: string;
  /** May be empty. */
  published_at: string;
}

/** A story written by AI about one interest, from articles of others. */
export interface ExplorePost {
  id: string;
  title: string;
  /** Markdown; its first line may repeat the title. */
  content: string;
  /** The interest that it was written for. */
  topic: string;
  category_label: string;
  persona_name: string;
  tags: string[];
  language: 'en' | 'fa';
  image_url: string | null;
  /** The most important one first. */
  sources: ExploreSource[];
  created_at: string;
  likes_count: number;
  liked: boolean;
}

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

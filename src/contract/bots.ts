import type { BotGrants, TriggerKind, WorkflowDefinition } from './botWorkflow.ts';

/** In the order of the swatches. */
export const botColors = ['blue', 'mint', 'violet', 'rose', 'amber', 'slate'] as const;
export type BotColor = (typeof botColors)[number];

/** In the order of the choice. */
export const botCategories = [
  'general',
  'productivity',
  'support',
  'education',
  'community',
  'personal',
] as const;
export type BotCategory = (typeof botCategories)[number];

export interface BotAppearance {
  /** A JPEG as data URL, at most 90,000 characters. */
  avatar: string | null;
  color: BotColor;
  /** At most 280 characters. */
  intro: string;
  category: BotCategory;
}

export interface BotSummary {
  id: string;
  name: string;
  handle: string;
  description: string;
  appearance: BotAppearance | null;
  /** Whether the published bot works, or is paused. */
  enabled: boolean;
  publishedVersion: number | null;
}

export type BotRole = 'owner' | 'editor' | 'viewer';

export interface BotCredential {
  id: string;
  name: string;
  host: string;
}

export interface BotMember {
  id: number;
  name: string;
  username: string;
  role: BotRole;
}

export interface BotVersion {
  version: number;
  created_at: string;
}

/** As the owner and the team read it. */
export interface BotDetail extends BotSummary {
  definition: WorkflowDefinition;
  /** Rises with every change of the draft. */
  draftVersion: number;
  visibility: 'private' | 'public';
  role: BotRole;
  grants: BotGrants;
  /** Services that the server lets bots read. */
  approvedHosts: string[];
  credentials: BotCredential[];
  webhookConfigured: boolean;
  members: BotMember[];
  versions: BotVersion[];
}

export interface BotCommand {
  /** Without its slash. */
  command: string;
  description: string;
}

/** The published bot, as people who talk to it read it. */
export interface BotProfile extends Omit<BotSummary, 'handle'> {
  commands: BotCommand[];
  /** False for a bot that only posts updates. */
  acceptsMessages: boolean;
  capabilities: BotGrants;
  canEdit: boolean;
}

export interface BotInboxEntry extends Omit<BotSummary, 'publishedVersion'> {
  lastMessage: { role: 'user' | 'bot'; text: string } | null;
  activityAt: string;
  pinnedAt: string | null;
  archived: boolean;
  unreadCount: number;
}

export interface BotButton {
  label: string;
  /** Sent as the next message of the person who presses it. */
  value: string;
}

export interface BotSource {
  url: string;
  title: string;
  snippet?: string;
}

export interface BotMessage {
  id: string;
  role: 'user' | 'bot';
  text: string;
  createdAt: string;
  buttons: BotButton[];
  sources?: BotSource[];
}

export type BotRunStatus =
  'queued' | 'running' | 'sleeping' | 'awaiting' | 'succeeded' | 'failed' | 'cancelled';

type KnownRun = { status: BotRunStatus } | null | undefined;

/** A bot at work takes no message. */
export const isRunWorking = (run: KnownRun): boolean =>
  run?.status === 'queued' || run?.status === 'running' || run?.status === 'sleeping';

/** Whether it goes on, if only with the next answer, and can be cancelled. */
export const isRunOpen = (run: KnownRun): boolean =>
  isRunWorking(run) || run?.status === 'awaiting';

export interface BotConversationPage {
  /** Oldest first. */
  messages: BotMessage[];
  hasMore: boolean;
  nextBefore?: string;
  /** The published version to which the person last agreed here. */
  consentVersion: number | null;
  activeRun: { id: string; status: BotRunStatus } | null;
}

export interface BotRun {
  id: string;
  status: BotRunStatus;
  version: number;
  trigger: TriggerKind;
  createdAt: string;
  stepCount: number;
  errorCode: string | null;
  trace: { nodeId: string; status: string; durationMs?: number }[];
  userId: number;
}

export interface BotPreviewResult {
  replies: { text: string }[];
  trace: { nodeId: string; status: string }[];
}

export interface BotCollectedRecord {
  id: string;
  createdAt: string;
  data: Record<string, unknown>;
}

export interface BotWebhookToken {
  path: string;
  /** Shown once. */
  token: string;
}

export interface BotBuildResult {
  summary: string;
  definition: WorkflowDefinition;
}

/** Any other status than `succeeded` and `failed` means that it still works. */
export interface BotBuild {
  id: string;
  status: string;
  created_at: string;
}

export interface BotBuildProgress {
  status: string;
  result?: BotBuildResult;
  errorCode?: string;
}

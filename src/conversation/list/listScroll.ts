import { isMotionOff } from '@/appearance/perfStore';
import { AIMING_MS } from '@/page/aiming';
import { holdStart, letStartGo } from './heldStart';
import { flashRow } from './jumpToMessage';
import {
  captureScrollAnchor,
  restoreScrollAnchor,
  rewrapScrollAnchor,
  rowAtTop,
  type ScrollAnchor,
} from './scrollAnchor';

/** Closer to an edge than this, in pixels, counts as there. */
const AT_END = 2;
/**
 * Older messages are fetched while the oldest loaded one is this many heights of the list away. It looks different
 * once there is another before it, which nobody should see.
 */
const NEAR_START = 3;
/** A page that could not be loaded is asked for again by the next pull, not by every pixel of this one. */
const ASK_AGAIN_MS = 1500;
/** How far a jump is worth watching, in heights of the list. */
const WATCHABLE = 1.5;
/** What a message field takes from the list while somebody writes, in pixels; an on-screen keyboard takes more. */
const FIELD_ROOM = 200;

export interface ScrollState {
  /** The list stays at its newest message. */
  follows: boolean;
  /** The newest message is on the screen, at least its beginning. */
  seesNewest: boolean;
}

interface ScrollCallbacks {
  onChange: (state: ScrollState) => void;
  onNearStart: () => void;
  /** With the label of the day that is being read, while somebody scrolls. */
  onDay: (day: string) => void;
  /** Null stands for the newest message. */
  onPlace: (place: ScrollAnchor | null) => void;
}

function scrollBehavior(): ScrollBehavior {
  return isMotionOff() ? 'instant' : 'smooth';
}

/**
 * Where a list of messages stands. It is at its end and stays there, or it is on its way to a row, or it keeps the
 * row that is being read in its place; whatever changes its height meanwhile, `settle` puts that right before the
 * change is painted.
 */
export class ListScroll {
  /** Most browsers keep what is read in its place themselves, also within a smooth scroll; that of iOS does not. */
  private readonly isAnchored: boolean;
  /** The browser does not know the place for now, as at the beginning. */
  private holdsPlace = false;
  private follows: boolean;
  private place: ScrollAnchor | undefined;
  private target: string | null = null;
  /** The row that somebody has jumped to last. */
  private jumpedTo = '';
  private isGliding = false;
  private lastTop = 0;
  private lastHeight = 0;
  private lastWidth: number;
  private reported: ScrollState = { follows: true, seesNewest: true };
  private lastAsked = { id: '', at: Number.NEGATIVE_INFINITY };
  private dayFrame = 0;
  private heldHeight = 0;
  private barsEnd = 0;
  /** The last row as somebody began to aim at what can be pressed, and how much stood below it. */
  private aimed: { row: Element; below: number } | undefined;
  private aiming: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly list: HTMLElement,
    place: ScrollAnchor | null,
    private readonly callbacks: ScrollCallbacks,
  ) {
    this.follows = place === null;
    this.place = place ?? undefined;
    this.lastWidth = list.clientWidth;
    this.isAnchored = getComputedStyle(list).overflowAnchor === 'auto';
    this.holdPlace(place !== null);
  }

  /** Meanwhile the browser keeps no place: what it moves would count as scrolled by the reader. */
  private holdPlace(isHeld: boolean): void {
    if (this.holdsPlace === isHeld) return;
    this.holdsPlace = isHeld;
    if (this.isAnchored) this.list.style.overflowAnchor = isHeld ? 'none' : '';
  }

  private get distanceFromEnd(): number {
    const { scrollHeight, scrollTop, clientHeight } = this.list;
    return scrollHeight - scrollTop - clientHeight;
  }

  private readBarsEnd(): number {
    return Number.parseFloat(getComputedStyle(this.list).scrollPaddingTop) || 0;
  }

  /** After anything has changed its height: the list, its messages, or the field over them. */
  settle(): void {
    const { list } = this;
    if (this.follows && !this.isGliding) this.holdHeight();
    // Where the bars over the list get more or less room, no browser keeps the place.
    const barsEnd = this.readBarsEnd();
    if (barsEnd !== this.barsEnd) this.holdPlace(true);
    this.barsEnd = barsEnd;
    if (this.target !== null) this.moveToTarget('instant');
    else if (this.follows) {
      const waiting = this.heightThatWaits();
      list.scrollTo({
        top: list.scrollHeight - (waiting > 0 ? list.clientHeight + waiting : 0),
        behavior: this.isGliding ? scrollBehavior() : 'instant',
      });
    } else this.keepPlace();
    this.lastTop = list.scrollTop;
    this.lastHeight = list.scrollHeight;
    this.lastWidth = list.clientWidth;
    this.report();
    // Too little to scroll: nobody could pull for more.
    if (list.scrollHeight <= list.clientHeight) this.askForOlder();
  }

  onScroll(): void {
    const { list } = this;
    const movesUp = list.scrollTop < this.lastTop - 0.5;
    // `settle` may have been there already.
    const isMoved = list.scrollTop !== this.lastTop;
    // Rows that get other heights move the list too. It is not the reader who leaves the end then.
    const isReshaped = list.scrollHeight !== this.lastHeight;
    this.lastHeight = list.scrollHeight;
    // Rows may have changed since the last frame, and their new places must not count as those that were read.
    this.keepPlace();
    const top = list.scrollTop;
    const distance = this.distanceFromEnd;
    this.lastTop = top;
    // The end of a list may swing back, which is no wish to leave it.
    const isAtEnd = distance <= AT_END && !(movesUp && distance > 0.5);
    // On its way to a row the list may pass its end, or begin there.
    if (isAtEnd && this.target === null) {
      this.follows = true;
      this.isGliding = false;
      this.forgetAim();
    } else if (movesUp && !isReshaped) this.follows = false;
    if (!this.follows) this.letHeightGo();
    this.place = this.follows ? undefined : captureScrollAnchor(list);
    this.holdPlace(false);
    this.report();
    // On its way to the newest message, or staying there while the field grows, the list moves without a reader.
    if (isMoved && !this.follows) {
      this.dayFrame ||= requestAnimationFrame(() => {
        this.dayFrame = 0;
        // The label of the day belongs to the row below the bars over the list.
        const day = rowAtTop(list, this.readBarsEnd())?.dataset.day;
        if (day) this.callbacks.onDay(day);
      });
    }
    this.callbacks.onPlace(this.currentPlace());
    if (movesUp && top < NEAR_START * list.clientHeight) this.askForOlder();
  }

  /** A smooth way may end beside its goal when rows get their height on the way. */
  onScrollEnd(): void {
    if (this.target !== null) {
      // That of an earlier way may come before the row is drawn.
      if (this.targetRow() === null) return;
      this.moveToTarget('instant');
      this.arrive();
    } else if (this.follows && this.distanceFromEnd > AT_END) {
      this.isGliding = false;
      this.settle();
    }
  }

  /** Undoes what changes above the text that is read have moved it, and nothing that was scrolled since. */
  private keepPlace(): void {
    const { list, place } = this;
    if (place && list.clientWidth !== this.lastWidth) {
      this.keepPlaceInNewWidth(place);
      return;
    }
    // Even browsers that keep the place themselves let go at the very top.
    if (!place || (this.isAnchored && !this.holdsPlace && this.lastTop > 0)) return;
    // In a list that has become shorter the browser may have moved it as well.
    const wasMoved = this.lastTop > list.scrollHeight - list.clientHeight;
    const scrolled = wasMoved ? 0 : list.scrollTop - this.lastTop;
    this.place = { ...place, offset: place.offset - scrolled };
    restoreScrollAnchor(list, this.place);
    this.lastTop = list.scrollTop;
  }

  /**
   * Whoever turns a phone goes on where they were. Browsers let go of the place when the rows get other margins with the
   * new width, and where they don't, it is not the reader who has scrolled.
   */
  private keepPlaceInNewWidth(place: ScrollAnchor): void {
    const { list } = this;
    this.lastWidth = list.clientWidth;
    this.holdPlace(true);
    this.place = rewrapScrollAnchor(list, place);
    restoreScrollAnchor(list, this.place);
    this.lastTop = list.scrollTop;
  }

  /**
   * A list of another height is painted anew, with all that is around its visible part. So at the end of a long one a
   * field that grows pushes it up as it is, and what leaves at the top is cut off.
   */
  private holdHeight(): void {
    const { list } = this;
    const room = Math.floor(list.parentElement?.getBoundingClientRect().height ?? 0);
    if (room <= this.heldHeight && this.heldHeight - room <= FIELD_ROOM) return;
    const isLong = list.scrollHeight > room + FIELD_ROOM;
    this.heldHeight = isLong ? room : 0;
    list.style.blockSize = isLong ? `max(100%, ${room}px)` : '';
  }

  /** Before anybody reads further up, where the top counts. What they see stays where it is. */
  private letHeightGo(): void {
    if (this.heldHeight === 0) return;
    const { list } = this;
    const before = list.clientHeight;
    this.heldHeight = 0;
    list.style.blockSize = '';
    const cutOff = before - list.clientHeight;
    if (cutOff <= 0) return;
    list.scrollTop += cutOff;
    this.lastTop += cutOff;
  }

  /** Somebody is about to press something here: for a moment, what arrives pushes nothing else under the pointer. */
  aim(): void {
    clearTimeout(this.aiming);
    this.aiming = setTimeout(() => this.endAim(), AIMING_MS);
    // Each movement of the pointer comes here: only the first one measures.
    if (this.aimed !== undefined || !this.follows || this.isGliding) return;
    if (this.distanceFromEnd > AT_END) return;
    const row = [...this.list.querySelectorAll('[data-mid]')].at(-1);
    if (!row) return;
    this.aimed = { row, below: this.heightBelow(row) };
    holdStart(this.list);
  }

  private forgetAim(): void {
    if (this.aimed) letStartGo(this.list);
    this.aimed = undefined;
  }

  private heightBelow(row: Element): number {
    const end = this.list.firstElementChild?.lastElementChild ?? row;
    return end.getBoundingClientRect().bottom - row.getBoundingClientRect().bottom;
  }

  /** What has come since somebody began to aim. */
  private heightThatWaits(): number {
    const { aimed } = this;
    return aimed?.row.isConnected ? this.heightBelow(aimed.row) - aimed.below : 0;
  }

  endAim(): void {
    const { aimed } = this;
    this.forgetAim();
    if (aimed && this.follows && this.distanceFromEnd > AT_END) this.settle();
  }

  /** Somebody takes hold of the list: it goes nowhere by itself any more. */
  release(movesUp: boolean): void {
    this.target = null;
    this.holdPlace(false);
    this.letHeightGo();
    if (movesUp) letStartGo(this.list);
    const { list } = this;
    // Whoever came here before the last page did can move the list no further, and no scroll would ask for the next one.
    if (movesUp && list.scrollTop <= 0) this.askForOlder();
    if (!movesUp || !this.follows || list.scrollHeight <= list.clientHeight) return;
    this.follows = false;
    if (this.isGliding) list.scrollTo({ top: list.scrollTop, behavior: 'instant' });
    this.isGliding = false;
    this.place = captureScrollAnchor(list);
    this.report();
  }

  goToEnd(): void {
    const { list } = this;
    this.target = null;
    this.forgetAim();
    this.follows = true;
    this.place = undefined;
    this.isGliding = true;
    const watchable = WATCHABLE * list.clientHeight;
    if (this.distanceFromEnd > watchable) {
      list.scrollTo({
        top: list.scrollHeight - list.clientHeight - watchable,
        behavior: 'instant',
      });
    }
    this.settle();
  }

  /** Its row may not be drawn yet: then `onRowsDrawn` goes on. */
  goToRow(id: number): void {
    this.target = String(id);
    this.jumpedTo = this.target;
    this.letHeightGo();
    this.forgetAim();
    this.follows = false;
    this.isGliding = false;
    this.onRowsDrawn();
  }

  /** Before anybody looks where they are. */
  onRowsDrawn(): void {
    this.keepPlace();
    const { list } = this;
    // A quick scroll may end before there is any row to remember it by.
    if (!this.follows && this.target === null && this.place === undefined) {
      this.place = captureScrollAnchor(list);
      if (this.place) this.callbacks.onPlace(this.place);
    }
    const row = this.targetRow();
    if (row === null) return;
    const start = list.scrollTop;
    this.moveToTarget('instant');
    flashRow(row);
    const distance = Math.abs(list.scrollTop - start);
    const isWatchable = distance > AT_END && distance < WATCHABLE * list.clientHeight;
    // Without the event, nobody would hear that it has arrived.
    if (isWatchable && !isMotionOff() && 'onscrollend' in window) {
      list.scrollTo({ top: start, behavior: 'instant' });
      this.moveToTarget('smooth');
    } else this.arrive();
  }

  private arrive(): void {
    this.target = null;
    this.lastTop = this.list.scrollTop;
    this.follows = this.distanceFromEnd <= AT_END;
    this.place = this.follows ? undefined : captureScrollAnchor(this.list);
    this.report();
  }

  /** Whether what is read stands above this element: the row that they jumped to, else the middle of the list. */
  readsAbove(element: Element): boolean {
    const { top, bottom } = this.list.getBoundingClientRect();
    const row = this.list.querySelector(`[data-mid="${this.jumpedTo}"]`);
    const rowTop = row?.getBoundingClientRect().top ?? bottom;
    const read = rowTop >= top && rowTop < bottom ? rowTop : (top + bottom) / 2;
    return element.getBoundingClientRect().top > read;
  }

  /** Before others come in between it and rows above it: where these are on the screen too, they would hold their place. */
  holdRow(id: number): void {
    const row = this.list.querySelector(`[data-mid="${id}"]`);
    if (row === null || this.target !== null || this.follows) return;
    const offset = row.getBoundingClientRect().top - this.list.getBoundingClientRect().top;
    if (offset < 0) return;
    this.place = { id: String(id), offset };
    this.lastTop = this.list.scrollTop;
    this.holdPlace(true);
  }

  currentPlace(): ScrollAnchor | null {
    return this.follows ? null : (this.place ?? null);
  }

  stop(): void {
    clearTimeout(this.aiming);
    cancelAnimationFrame(this.dayFrame);
  }

  private targetRow(): HTMLElement | null {
    return this.target === null
      ? null
      : this.list.querySelector<HTMLElement>(`[data-mid="${this.target}"]`);
  }

  private moveToTarget(behavior: ScrollBehavior): void {
    this.targetRow()?.scrollIntoView({ block: 'center', behavior });
  }

  private askForOlder(): void {
    const id = this.list.querySelector<HTMLElement>('[data-mid]')?.dataset.mid ?? '';
    const now = performance.now();
    if (id === this.lastAsked.id && now - this.lastAsked.at < ASK_AGAIN_MS) return;
    this.lastAsked = { id, at: now };
    this.callbacks.onNearStart();
  }

  private reachesNewest(): boolean {
    const { list } = this;
    const rows = list.querySelectorAll('[data-message-row]');
    const newest = rows[rows.length - 1];
    return (
      newest !== undefined &&
      this.distanceFromEnd < list.clientHeight &&
      newest.getBoundingClientRect().top < list.getBoundingClientRect().bottom
    );
  }

  private report(): void {
    const state = { follows: this.follows, seesNewest: this.follows || this.reachesNewest() };
    if (state.follows === this.reported.follows && state.seesNewest === this.reported.seesNewest) {
      return;
    }
    this.reported = state;
    this.callbacks.onChange(state);
  }
}

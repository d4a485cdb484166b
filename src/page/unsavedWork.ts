import type { Navigator } from 'react-router';
import { entryNumber, replaceRoute, setLeaveGuard, setPopGuard } from './backNavigation';
import { setBusy } from './busy';

/** How somebody goes away from what they have made. */
export interface Way {
  /** They close the page, dismiss a dialog, go back or forward by the browser, or take a way of the app itself. */
  by: 'closing' | 'dismissing' | 'browser' | 'app';
  /** An address of the app. */
  to?: string;
}

export type LosesWork = (way: Way) => boolean;

/** What a part of the screen holds, and is nowhere else. Several may do so at once. */
export interface UnsavedWork {
  isLost: LosesWork;
  /** Asks for all that is `lost`, and goes `onward` if their person wants that. */
  ask: (onward: () => void, lost: readonly UnsavedWork[]) => void;
  /** Translated. */
  description: string;
}

const held = new Set<UnsavedWork>();
/** Its person has given it up, and is on the way. */
const givenUp = new Set<UnsavedWork>();

const lostOn = (way: Way) => [...held].filter((work) => !givenUp.has(work) && work.isLost(way));

const isLostByClosing = () => lostOn({ by: 'closing' }).length > 0;

/** The newest asks for all of them: one question is enough. */
export function askBefore(onward: () => void, lost: readonly UnsavedWork[]): void {
  const newest = lost.at(-1);
  if (newest === undefined) onward();
  else newest.ask(onward, lost);
}

function leave(way: Way, onward: () => void): void {
  const lost = lostOn(way);
  const giveUp = () => {
    for (const work of lost) givenUp.add(work);
    onward();
  };
  askBefore(giveUp, lost);
}

/** Of an address: two that differ only in their hash show the same. */
const placeOf = ({ pathname, search }: Pick<Location, 'pathname' | 'search'>) => pathname + search;

/** `useBlocker` of the router does this only for routers that load data. */
function guardRouter(navigator: Navigator): () => void {
  let shown = '';
  let entry = 0;
  function arrive() {
    shown = placeOf(window.location);
    entry = entryNumber();
    givenUp.clear();
  }
  arrive();

  const { push, replace } = navigator;
  const guarded =
    (go: typeof push): typeof push =>
    (to, ...rest) => {
      const target = placeOf(new URL(navigator.createHref(to), window.location.href));
      const goOn = () => {
        go(to, ...rest);
        arrive();
      };
      if (target === placeOf(window.location)) goOn();
      else leave({ by: 'app', to: target }, goOn);
    };
  navigator.push = guarded(push);
  navigator.replace = guarded(replace);

  let afterReturn: (() => void) | null = null;
  setPopGuard((event) => {
    if (afterReturn !== null) {
      event.stopImmediatePropagation();
      afterReturn();
      afterReturn = null;
      return;
    }
    const place = placeOf(window.location);
    // When no browser sends the event, the page itself has written the address.
    const way: Way = { by: event.isTrusted ? 'browser' : 'app', to: place };
    if (place === shown || lostOn(way).length === 0) {
      arrive();
      return;
    }
    // The browser is there already. The router must not hear of it, and the address goes back.
    event.stopImmediatePropagation();
    const target = place + window.location.hash;
    const steps = entryNumber() - entry;
    if (steps === 0 || !event.isTrusted) {
      history.replaceState(history.state, '', shown);
      entry = entryNumber();
      leave(way, () => replaceRoute(target));
    } else {
      afterReturn = () => leave(way, () => history.go(steps));
      history.go(-steps);
    }
  });
  return () => {
    navigator.push = push;
    navigator.replace = replace;
    setPopGuard(null);
  };
}

function askToClosePage(event: BeforeUnloadEvent): void {
  if (isLostByClosing()) event.preventDefault();
}

/** For what is in this page alone, whichever screen it shows: closing the page asks, and no new release loads it again. */
export function askBeforeClosing(reason: string, isLost: () => boolean): void {
  setBusy(reason, isLost);
  window.addEventListener('beforeunload', (event) => {
    if (isLost()) event.preventDefault();
  });
}

let freeRouter: (() => void) | undefined;

/**
 * From now on nobody leaves without being asked: by links, buttons, redirects, or back and forward of the browser, or by
 * signing out. Closing the page asks in the words of the browser, and no new release loads it again. `navigator` is the
 * one of the router, where there is one.
 */
export function holdUnsavedWork(work: UnsavedWork, navigator?: Navigator): () => void {
  if (held.size === 0) {
    setBusy('unsaved work', isLostByClosing);
    setLeaveGuard((onward) => leave({ by: 'app' }, onward));
    window.addEventListener('beforeunload', askToClosePage);
  }
  held.add(work);
  if (navigator) freeRouter ??= guardRouter(navigator);
  return () => {
    held.delete(work);
    givenUp.delete(work);
    if (held.size > 0) return;
    setBusy('unsaved work', false);
    setLeaveGuard(null);
    window.removeEventListener('beforeunload', askToClosePage);
    freeRouter?.();
    freeRouter = undefined;
  };
}

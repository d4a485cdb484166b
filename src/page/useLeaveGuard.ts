import { useContext, useLayoutEffect, useRef, useState } from 'react';
import { UNSAFE_NavigationContext, useLocation } from 'react-router';
import { replaceRoute, setLeaveGuard, setPopGuard } from './backNavigation';

/** Of an address: two that differ only in their hash show the same. */
const placeOf = ({ pathname, search }: Pick<Location, 'pathname' | 'search'>) => pathname + search;

/** Whether something would be lost on the way to an address of the app, or without one, by closing the page. */
export type LosesWork = (target?: string) => boolean;

/** The router numbers the entries of the history. */
const entryNumber = (): number => history.state?.idx ?? 0;

/**
 * While `isNeeded`, nobody leaves this address without being asked: by links, buttons, redirects, or back and forward
 * of the browser, or by signing out. Closing the page asks in the words of the browser. `useBlocker` of the router does
 * all this only for routers that load data.
 */
export function useLeaveGuard(isNeeded: LosesWork) {
  const { navigator } = useContext(UNSAFE_NavigationContext);
  const location = useLocation();
  const [way, setWay] = useState<(() => void) | null>(null);
  const isFree = useRef(false);
  const latest = useRef({ isNeeded, shown: '', entry: 0 });
  useLayoutEffect(() => {
    latest.current = { isNeeded, shown: placeOf(location), entry: entryNumber() };
  });

  useLayoutEffect(() => {
    const holds = (place: string) =>
      !isFree.current && place !== latest.current.shown && latest.current.isNeeded(place);
    const ask = (onward: () => void) => setWay(() => onward);

    const { push, replace } = navigator;
    const guarded =
      (go: typeof push): typeof push =>
      (to, ...rest) => {
        const target = new URL(navigator.createHref(to), window.location.href);
        if (holds(placeOf(target))) ask(() => go(to, ...rest));
        else go(to, ...rest);
      };
    navigator.push = guarded(push);
    navigator.replace = guarded(replace);

    let afterReturn: (() => void) | null = null;
    const onPop = (event: PopStateEvent) => {
      if (afterReturn !== null) {
        event.stopImmediatePropagation();
        afterReturn();
        afterReturn = null;
        return;
      }
      const { shown, entry } = latest.current;
      if (!holds(placeOf(window.location))) return;
      // The browser is there already. The router must not hear of it, and the address goes back.
      event.stopImmediatePropagation();
      const target = window.location.pathname + window.location.search + window.location.hash;
      const steps = entryNumber() - entry;
      if (steps === 0) {
        history.replaceState(history.state, '', shown);
        ask(() => replaceRoute(target));
      } else {
        afterReturn = () => ask(() => history.go(steps));
        history.go(-steps);
      }
    };
    const onUnload = (event: BeforeUnloadEvent) => {
      if (latest.current.isNeeded()) event.preventDefault();
    };
    setPopGuard(onPop);
    setLeaveGuard((onward) => {
      if (!isFree.current && latest.current.isNeeded()) ask(onward);
      else onward();
    });
    window.addEventListener('beforeunload', onUnload);
    return () => {
      navigator.push = push;
      navigator.replace = replace;
      setPopGuard(null);
      setLeaveGuard(null);
      window.removeEventListener('beforeunload', onUnload);
    };
  }, [navigator]);

  return {
    isAsking: way !== null,
    stay: () => setWay(null),
    leave: () => {
      isFree.current = true;
      setWay(null);
      way?.();
    },
  };
}

import type { SyntheticEvent } from 'react';

const names = [
  'onPointerDown',
  'onPointerMove',
  'onPointerUp',
  'onPointerCancel',
  'onClick',
  'onDoubleClick',
  'onContextMenu',
  'onTouchStart',
  'onTouchMove',
  'onWheel',
  'onFocus',
];

/**
 * For what a message opens over the page. React hands the events of such a layer on to the message, which would take
 * them for its own: for a heart, an answer, or a wish for its menu.
 */
export const ownEvents = Object.fromEntries(
  names.map((name) => [name, (event: SyntheticEvent) => event.stopPropagation()]),
);

/** What runs around the screens: connection, announced messages, events of other people. */
export default {
  'Could not open the chat': 'گفتگو باز نشد',
} as Record<string, string>;

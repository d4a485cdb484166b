export function UnreadSummaryBanner() {
  return null;
}

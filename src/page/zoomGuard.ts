function cancel(event: Event): void {
  if (event.cancelable) event.preventDefault();
}

function cancelPinch(event: TouchEvent): void {
  if (event.touches.length > 1) cancel(event);
}

function cancelWheelZoom(event: WheelEvent): void {
  if (event.ctrlKey) cancel(event);
}

/** Keeps the app at scale 1; some browsers zoom despite the page's viewport. Gives the way to end it. */
export function blockZoomGestures(): () => void {
  // Passive listeners may not cancel.
  const options = { passive: false };
  document.addEventListener('gesturestart', cancel, options);
  document.addEventListener('gesturechange', cancel, options);
  document.addEventListener('touchmove', cancelPinch, options);
  document.addEventListener('wheel', cancelWheelZoom, options);
  return () => {
    document.removeEventListener('gesturestart', cancel);
    document.removeEventListener('gesturechange', cancel);
    document.removeEventListener('touchmove', cancelPinch);
    document.removeEventListener('wheel', cancelWheelZoom);
  };
}

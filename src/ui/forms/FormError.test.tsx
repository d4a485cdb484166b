/*
 * Checks that an error which appears far below the visible part of a form is scrolled into view.
 */
import '@/appearance/styles.css';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FormError } from './FormError';

test('whoever sends a form from its first field sees an error at its end', async () => {
  // The tall block pushes the error out of sight, so that only scrolling can bring it back.
  const form = (error: string) => (
    <form>
      <div style={{ height: 3000 }} />
      <FormError error={error} />
    </form>
  );
  const { rerender } = await render(form(''));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await rerender(form('No answer'));
  await expect.element(page.getByRole('alert')).toBeInViewport();
});

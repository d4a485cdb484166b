/*
 * Mounts the dialog in a real browser page for a freshly signed-in account and drives it by
 * accessible roles. The outcome is read from the consent store itself, not from the list that the
 * dialog shows.
 */
import '@/appearance/styles.css';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { signInNewAccount } from '@/testing/people';
import { ReferenceSitesDialog } from './ReferenceSitesDialog';

const sites = () => useExploreConsent.getState().value.referenceSites;

/**
 * Holds the open state as a real parent would, so that `onClose` takes the dialog off the page and
 * its absence can be checked.
 */
function Sites({ userId }: { userId: number }) {
  const [isOpen, setOpen] = useState(true);
  return <ReferenceSitesDialog userId={userId} open={isOpen} onClose={() => setOpen(false)} />;
}

test('"Save" saves the site that stands in the field, too', async () => {
  const { id } = await signInNewAccount();
  await render(<Sites userId={id} />);
  const field = page.getByRole('textbox');
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await field.fill('no site');
  await save.click();
  await expect.element(field).toHaveValue('no site');
  await field.fill('https://www.news.example.org/today');
  await save.click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(sites()).toEqual(['news.example.org']);
});

/** Deletes the caches of files whose names begin alike, such as `osmire-media-`. */
export async function deleteCacheFamilies(family: RegExp): Promise<void> {
  try {
    const names = await caches.keys();
    const ours = names.filter((name) => family.test(name));
    await Promise.all(ours.map((name) => caches.delete(name)));
  } catch {
    // Cache Storage is missing outside secure contexts.
  }
}

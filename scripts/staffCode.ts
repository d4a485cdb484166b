import type { Rolldown } from 'vite';

type Bundle = Readonly<Record<string, Rolldown.OutputChunk | Rolldown.OutputAsset>>;

/** Everything in a folder of one of these names is for the staff of the server, and `persianStaff.ts` is their Persian. */
const isStaffModule = (module: string) =>
  /\/src\/(?:.+\/)?(?:admin|staff|training)\/|\/src\/i18n\/persianStaff\.ts$/.test(module);

/** What everybody's app may load: from the pages on, up to the imports that only staff ever reach. */
function chunksForEverybody(bundle: Bundle): Set<Rolldown.OutputChunk> {
  const found = new Set<Rolldown.OutputChunk>();
  function visit(file: string): void {
    const chunk = bundle[file];
    if (chunk?.type !== 'chunk' || found.has(chunk)) return;
    const leaked = chunk.moduleIds.find(isStaffModule);
    if (leaked) throw new Error(`${leaked} would reach everybody: load it by import() alone.`);
    found.add(chunk);
    for (const each of chunk.imports) visit(each);
    for (const each of chunk.dynamicImports) {
      const target = bundle[each];
      const begin = target?.type === 'chunk' && target.facadeModuleId;
      if (!begin || !isStaffModule(begin)) visit(each);
    }
  }
  for (const [file, chunk] of Object.entries(bundle)) {
    if (chunk.type === 'chunk' && chunk.isEntry) visit(file);
  }
  return found;
}

/** Styles, and the scripts of workers, belong to the chunks that load them. */
function loads(chunk: Rolldown.OutputChunk, file: string): boolean {
  return file.endsWith('.css')
    ? (chunk.viteMetadata?.importedCss.has(file) ?? false)
    : chunk.code.includes(file);
}

/** The scripts and styles that nobody but staff ever needs. Fails if staff code stands in anything else. */
export function findStaffFiles(bundle: Bundle): Set<string> {
  const everybodys = chunksForEverybody(bundle);
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const staffs = chunks.filter((chunk) => !everybodys.has(chunk));
  const isStaffAsset = (file: string) =>
    staffs.some((chunk) => loads(chunk, file)) &&
    ![...everybodys].some((chunk) => loads(chunk, file));
  const assets = Object.values(bundle)
    .filter((file) => file.type === 'asset' && /\.(js|css)$/.test(file.fileName))
    .map(({ fileName }) => fileName);
  return new Set([...staffs.map(({ fileName }) => fileName), ...assets.filter(isStaffAsset)]);
}

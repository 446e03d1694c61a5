/*
 * Checks, by reading the sources as text, that code loaded at the start uses no text key from the
 * dictionaries that come later.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { screens } from '~/i18n/dictionaries/en/screens';
import { sheets } from '~/i18n/dictionaries/en/sheets';

const read = (file: string) => readFileSync(file, 'utf8');

/** The files that these import, directly or not, other than on first use. */
function loadedWith(files: string[]): Set<string> {
  const loaded = new Set(files);
  // A set's iteration also reaches entries added during the loop, so this follows imports of
  // imports; a file is held once, so circular imports end.
  for (const file of loaded) {
    // Type imports are skipped, and `import()` has no `from` to match.
    for (const [, path = ''] of read(file).matchAll(/^(?:import|export)(?! type)[^;]*? from '([~.][^']+)';/gm)) {
      const base = path.startsWith('~') ? path.replace('~', 'app') : join(dirname(file), path);
      const found = [`${base}.ts`, `${base}.tsx`].find(existsSync);
      if (found) loaded.add(found);
    }
  }
  return loaded;
}

test('what a screen with `hasTexts` says at once is in `first/`, or its labels would come late', () => {
  const table = read('app/routes/table.tsx');
  const names = [...table.matchAll(/hasTexts: true,\s+load: \(\) => import\('\.\/(screens\/\w+)'\)/g)];
  const files = loadedWith(['app/main.tsx', ...names.map(([, name]) => `app/routes/${name}.tsx`)]);
  // Guards against an empty pass: if the patterns stopped matching, few files would be searched
  // and nothing found late.
  expect(files.size).toBeGreaterThan(500);
  // It names the other screens, whose titles show with them.
  files.delete('app/routes/table.tsx');
  const later = { ...sheets, ...screens };
  const late = [...files].flatMap((file) =>
    [...read(file).matchAll(/'(\w+(?:\.\w+)+)'/g)].flatMap(([, key = '']) => (key in later ? `${key} in ${file}` : [])),
  );
  expect(late).toEqual([]);
});

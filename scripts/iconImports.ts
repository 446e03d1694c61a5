import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const iconFolder = 'lucide-react/dist/esm';

/** The file of each name that the icon package exports. */
function iconFiles(): Map<string, string> {
  const index = readFileSync(`node_modules/${iconFolder}/lucide-react.mjs`, 'utf8');
  const files = new Map<string, string>();
  for (const [, names = '', file = ''] of index.matchAll(/export \{(.+?)\} from '\.(.+?)'/g)) {
    for (const [, name = ''] of names.matchAll(/default as (\w+)/g)) files.set(name, iconFolder + file);
  }
  return files;
}

/**
 * Imports each icon from its own file. Through the package's index every screen seems to use every icon, and the
 * chunks could not tell them apart.
 */
export function iconImports(): Plugin {
  const files = iconFiles();
  const importOf = (specifier: string) => {
    const [name = '', alias = name] = specifier.trim().split(' as ');
    const file = files.get(name);
    return file ? `import ${alias} from '${file}';` : `import { ${specifier} } from 'lucide-react';`;
  };
  return {
    name: 'icon-imports',
    apply: 'build',
    enforce: 'pre',
    transform: {
      filter: { id: /\/app\//, code: 'lucide-react' },
      handler: (code) =>
        code.replace(/import \{([^}]+)\} from 'lucide-react';/g, (_, names: string) =>
          names
            .split(',')
            .filter((name) => /^\s*(?!type )\w/.test(name))
            .map(importOf)
            .join(' '),
        ),
    },
  };
}

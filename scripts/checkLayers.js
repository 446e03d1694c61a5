// Refuses imports that go against the order of the folders in app/, and of those in app/core/.
import { readdirSync, readFileSync } from 'node:fs';

const inOrder = (names) => names.trim().split(/\s+/);

/** Lowest first. A folder may import only from itself and from those before it. */
const layers = inOrder(`
  lib i18n core shell
  maps people news files composer speech sessions conversation organiser devices lists media settings
  routes
`);
/** The same within core/. Its tests may import from all of it. */
const coreFloors = inOrder(`
  model device servers net native cache api sessions phone thread speech notices files search pairing
  wire
`);

const importPattern = /(?:from|import|mock)\s*\(?\s*['"](~\/[^'"]+|(?:\.\/)?\.\.\/[^'"]+)['"]/g;

/** What is wrong with one import of a file in `folder`, or nothing. */
function problemWith([folder, floor], target, isTest) {
  if (!target.startsWith('~/')) return 'reach another folder by ~/';
  const [, imported, importedFloor] = target.split('/');
  if (layers.indexOf(imported) > layers.indexOf(folder)) return `${folder} may not import from ${imported}`;
  if (folder !== 'core' || imported !== 'core' || isTest) return;
  if (coreFloors.indexOf(importedFloor) > coreFloors.indexOf(floor))
    return `core/${floor} may not import from core/${importedFloor}`;
}

function problemsOf(file) {
  const folders = file.replace(/\.tsx?$/, '').split(/[/\\]/);
  const [folder, floor] = folders;
  if (!floor) return [];
  if (!layers.includes(folder) || (folder === 'core' && !coreFloors.includes(floor.replace('.test', ''))))
    return [`app/${file}: give ${folders.slice(0, -1).join('/')} its place in scripts/checkLayers.js`];
  const isTest = /\.test$|^test[A-Z]/.test(folders.at(-1));
  return [...readFileSync(`app/${file}`, 'utf8').matchAll(importPattern)].flatMap(([, target]) => {
    const problem = problemWith(folders, target, isTest);
    return problem ? [`app/${file}: '${target}': ${problem}`] : [];
  });
}

const problems = readdirSync('app', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx?$/.test(file))
  .flatMap(problemsOf);
for (const problem of problems) console.error(problem);
process.exitCode = problems.length ? 1 : 0;

// Refuses imports that go against the order of the folders in app/.
import { readdirSync, readFileSync } from 'node:fs';

/** Lowest first. A folder may import only from itself and from those before it. */
const layers = `
  lib i18n core shell
  maps people news files composer speech sessions conversation organiser devices lists media settings
  routes
`
  .trim()
  .split(/\s+/);

const importPattern = /(?:from|import|mock)\s*\(?\s*['"](~\/[^'"]+|(?:\.\/)?\.\.\/[^'"]+)['"]/g;

/** What is wrong with one import of a file in `folder`, or nothing. */
function problemWith(folder, target) {
  if (!target.startsWith('~/')) return 'reach another folder by ~/';
  const imported = target.split('/')[1];
  if (layers.indexOf(imported) > layers.indexOf(folder)) return `${folder} may not import from ${imported}`;
}

function problemsOf(file) {
  const [folder, ...rest] = file.split(/[/\\]/);
  if (!rest.length) return [];
  if (!layers.includes(folder)) return [`app/${file}: give ${folder} its place in scripts/checkLayers.js`];
  return [...readFileSync(`app/${file}`, 'utf8').matchAll(importPattern)].flatMap(([, target]) => {
    const problem = problemWith(folder, target);
    return problem ? [`app/${file}: '${target}': ${problem}`] : [];
  });
}

const problems = readdirSync('app', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx?$/.test(file))
  .flatMap(problemsOf);
for (const problem of problems) console.error(problem);
process.exitCode = problems.length ? 1 : 0;

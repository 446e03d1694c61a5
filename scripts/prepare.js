// Brings what the next command needs: the packages, and with --browser a Chromium for the tests.
import { spawnSync } from 'node:child_process';
import { lstatSync, statSync } from 'node:fs';
import { findChromium } from './chromium.js';

// Nobody is there to answer a package that asks.
const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
// Windows starts `npm` and `npx` only through a shell.
const shell = process.platform === 'win32';
const run = (command, args) => spawnSync(command, args, { stdio: 'inherit', env, shell }).status === 0;
const changed = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

// Packages behind a link belong to another checkout, which may be using them.
const isLinked = lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink();
if (!isLinked && changed('node_modules/.package-lock.json') < changed('package-lock.json')) {
  if (!run('npm', ['ci', '--include=dev'])) process.exit(1);
}

if (process.argv.includes('--browser') && !findChromium()) {
  const mayInstall = process.getuid?.() === 0 && spawnSync('which', ['apt-get']).status === 0;
  if (mayInstall)
    run('apt-get', ['update', '-qq']) && run('apt-get', ['install', '-y', '-qq', 'chromium-headless-shell']);
  // Playwright starts its own one when it is given no path.
  if (!findChromium() && !run('npx', ['playwright', 'install', '--only-shell', 'chromium'])) {
    console.error('The tests need Chromium: install your system’s chromium package, or set CHROMIUM to its path.');
    process.exit(1);
  }
}

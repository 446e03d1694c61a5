/*
 * Compares what screens show after both servers have gone away and come back with what they showed
 * before. Two servers are paired in one page, and its storage state then opens the addresses, five
 * at a time. A batch is read with the servers up, then opened anew with them stopped and read
 * again, and read a last time once they are back. The differences go to a log beside a screenshot;
 * no expectation is made, so the log has to be read.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { test } from 'vitest';
import { sampleServer, secondSampleServer } from '../server/samples';
import { go, openApp, openPaired, type Page, pairingPath, startForTest } from './driver';
import { addresses } from './everyScreen/addresses';

const dir = '/tmp/h8shots';
mkdirSync(dir, { recursive: true });

test('explore', { timeout: 1_500_000 }, async () => {
  const home = await startForTest(sampleServer({ port: 0 }));
  const other = await startForTest(secondSampleServer({ port: 0 }));
  for (const s of [home, other]) s.pace = 1e9;
  const page = await openPaired(other);
  await go(page, pairingPath(home));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.waitForURL(({ pathname }) => pathname === '/');
  await page.waitForTimeout(2000);
  const storageState = await page.context().storageState();
  await page.context().close();
  // H8 narrows the run: `H8=/,/media` opens just those two addresses.
  const wanted = process.env.H8 ? process.env.H8.split(',') : addresses;
  const out: string[] = [];
  const log = (s: string) => {
    out.push(s);
    // The whole log is written again at each entry, so what was found is on disk even if a later
    // batch fails.
    writeFileSync(`${dir}/log.txt`, out.join('\n'));
  };
  const size = 5;
  for (let at = 0; at < wanted.length; at += size) {
    const paths = wanted.slice(at, at + size);
    // An address that fails to open is tried once more; a second failure ends the run.
    const open = () =>
      Promise.all(
        paths.map(
          async (path) =>
            [path, await openApp(path, { storageState }).catch(() => openApp(path, { storageState }))] as [
              string,
              Page,
            ],
        ),
      );
    const textOf = (one: Page) =>
      one
        .locator('body')
        .innerText()
        .catch(() => 'gone');
    const refs = await open();
    await refs[0]?.[1].waitForTimeout(6_000);
    const ref = new Map<string, string>();
    for (const [path, one] of refs) {
      ref.set(path, await textOf(one));
      await one.context().close();
    }

    for (const server of [home, other]) await server.stop();
    const pages = await open();
    await pages[0]?.[1].waitForTimeout(12_000);
    const away = new Map<string, string>();
    for (const [path, one] of pages) away.set(path, await textOf(one));
    for (const server of [home, other]) await server.start();
    const back = Date.now();
    await pages[0]?.[1].waitForTimeout(14_000);
    for (const [path, one] of pages) {
      const now = await textOf(one);
      const lines = (t: string) =>
        new Set(
          t
            .split('\n')
            .map((l) => l.trim())
            .filter(Boolean),
        );
      const a = lines(ref.get(path) ?? ''),
        b = lines(now);
      // Lines are compared as sets, so order and repeats don’t count: `A, B` before and `B, C`
      // after gives A as missing and C as extra.
      const missing = [...a].filter((l) => !b.has(l));
      const extra = [...b].filter((l) => !a.has(l));
      log(
        `\n=== ${path} after ${Date.now() - back}\n  away: ${(away.get(path) ?? '').replaceAll('\n', ' | ').slice(0, 160)}\n  MISSING ${missing.join(' | ').slice(0, 500)}\n  EXTRA ${extra.join(' | ').slice(0, 300)}`,
      );
      await one.screenshot({ path: `${dir}/${path.replaceAll(/[^a-z0-9]/gi, '_').slice(0, 60)}-back.png` });
      await one.context().close();
    }
  }
});

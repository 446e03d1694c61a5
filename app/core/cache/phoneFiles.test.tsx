/*
 * Plays three page loads in a row and checks which picked files the later ones can still read. The
 * loads share only what was stored on the device, so their order matters.
 */
import { expect, test, vi } from 'vitest';

/** The modules as a page has them that has just begun. */
async function nextPage() {
  // Fresh modules start with an empty map of picked files, so a read has to go to the database.
  vi.resetModules();
  const files = await import('./phoneFiles');
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { startSharing } = await import('~/core/files/sharing');
  return { ...files, boxOf, startSharing };
}

test('a picked file outlives the page until it is sent or was taken out of its box', async () => {
  const first = await nextPage();
  const pick = (name: string) => first.phoneFileRefOfFile(new File([name], name, { type: 'audio/ogg' }));
  const [sent, kept, removed] = await Promise.all(['sent.ogg', 'kept.ogg', 'removed.ogg'].map(pick));
  first.boxOf('phone.ann').attach([sent, kept] as string[]);

  const second = await nextPage();
  second.startSharing();
  for (const path of [sent, kept, removed] as string[]) {
    const file = await second.readPhoneFile(path);
    // Each file contains its own name, which is also how its path ends.
    expect([second.hasPhoneFile(path), path.endsWith(await (file as File).text())]).toEqual([true, true]);
    expect(await second.resolvePhoneFile(path)).toMatchObject({ mime: 'audio/ogg', data: expect.any(String) });
  }
  second.forgetPhoneFile(sent as string);

  // Two hours on, the file that is in no box is gone, though the second page could still read it.
  vi.setSystemTime(Date.now() + 2 * 60 * 60_000);
  const third = await nextPage();
  third.startSharing();
  vi.useRealTimers();
  const names = await Promise.all([sent, kept, removed].map((path) => third.readPhoneFile(path as string)));
  expect(names.map((file) => file?.name)).toEqual([undefined, 'kept.ogg', undefined]);
});

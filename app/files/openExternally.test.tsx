/*
 * Tests how files are opened, shared or saved in a browser tab, in Safari, in a home-screen app
 * and on the phone. Most tests replace `window.open` and link clicks with recorders, then check
 * where the bytes went and under which type. The hostile samples carry script, and what counts is
 * that such bytes never get a URL of the app's origin with a type that would run it.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { displayUrl } from '~/core/files/safeBytes';
import { setServerBase } from '~/core/servers/serverBase';
import { openBytes, openExternally } from './openExternally';
import { openWhenFetched } from './openWhenFetched';
import { saveMedia } from './saveMedia';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Records new tabs and downloads instead of starting them. */
function watchBrowser() {
  const tabs: string[] = [];
  const downloads: HTMLAnchorElement[] = [];
  vi.spyOn(window, 'open').mockImplementation((url) => {
    tabs.push(String(url));
    return null;
  });
  // A plain function, because `this` is the clicked link. Besides downloads, this also catches the
  // link that `show` clicks to fill a tab opened earlier.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    downloads.push(this);
  });
  return { tabs, downloads };
}

const script = '<svg xmlns="http://www.w3.org/2000/svg"><script>steal()</script></svg>';
const bytesOf = (type: string) => new Blob([script], { type });
/**
 * Reads the type back from the object URL itself, since that is what a browser would go by.
 */
const typeAt = async (url = '') => (await (await fetch(url)).blob()).type;

// The blob is HTML, but the caller's type wins over it, and the bytes are wrapped again under that
// type before they get a new URL.
test('HTML that claims to be a PDF opens as a PDF and nothing else', async () => {
  const { tabs } = watchBrowser();
  await openExternally(URL.createObjectURL(bytesOf('text/html')), 'invoice.pdf', 'application/pdf');
  expect(await typeAt(tabs[0])).toBe('application/pdf');
});

// The name says PDF each time, yet the type decides. `passiveType` accepts none of these, so the
// bytes are saved, and under a neutral type.
test.each(['text/html', 'image/svg+xml', 'application/xhtml+xml', 'video/x+xml', 'text/plain, text/html', ''])(
  'bytes of the type "%s" are downloaded, never opened',
  async (type) => {
    const { tabs, downloads } = watchBrowser();
    expect(await openBytes(bytesOf(type), 'invoice.pdf')).toBe('browser');
    expect(tabs).toEqual([]);
    expect(await typeAt(downloads[0]?.href)).toBe('application/octet-stream');
  },
);

test('a picture’s own URL is no page of the app either', async () => {
  expect(await displayUrl(bytesOf('image/svg+xml'))).toMatch(/^data:image\/svg\+xml/);
  expect(await typeAt(await displayUrl(bytesOf('text/html')))).toBe('application/octet-stream');
});

test('a file that the app’s own address serves is no page of the app either', async () => {
  const { tabs, downloads } = watchBrowser();
  vi.stubGlobal('fetch', async () => new Response(bytesOf('text/html')));
  // The address has the page's own origin, so it isn't opened directly: its bytes are fetched and
  // judged by their type, here HTML.
  expect(await openExternally(`${location.origin}/signed/a?sig=1`, 'invoice.html')).toBe('browser');
  expect([tabs.length, downloads.length]).toEqual([0, 1]);
});

test('of other addresses only web links open', async () => {
  const { tabs } = watchBrowser();
  // This is neither local nor of the app's origin and doesn't start with http, so it is refused
  // before anything is fetched or opened.
  await expect(openExternally('javascript:steal()', 'a')).rejects.toThrow();
  await openExternally('https://home.test/signed/a?sig=1', 'a');
  expect(tabs).toEqual(['https://home.test/signed/a?sig=1']);
});

test('on the phone, bytes are saved through the shell, and its refusals are told apart', async () => {
  const save = vi.fn().mockResolvedValue({ where: 'downloads' });
  // With this global in place the code takes the phone's path, and the mock receives what would go
  // to the shell.
  vi.stubGlobal('__fakeMediaSave', save);
  expect(await openBytes(bytesOf('application/pdf'), 'a.pdf')).toBe('downloads');
  expect(save.mock.lastCall).toEqual([
    { url: '', data: btoa(script), name: 'a.pdf', kind: 'file', type: 'application/pdf', headers: {} },
  ]);

  // An outside address is handed to the shell as it is, without fetching its bytes first. A code
  // on the error is passed on as the reason, while a shell that lacks the function leads to
  // `update`.
  const saveVideo = () => saveMedia({ url: 'https://else.test/a.mp4', name: 'a', kind: 'video' });
  save.mockRejectedValueOnce(Object.assign(new Error('too old'), { code: 'old-android' }));
  await expect(saveVideo()).rejects.toMatchObject({ why: 'old-android' });
  save.mockRejectedValueOnce(new Error('not implemented'));
  await expect(saveVideo()).rejects.toMatchObject({ why: 'update' });
});

test('when the fetch fails, a file that needs the credential is not saved, and an outside one opens in a new tab', async () => {
  const { tabs, downloads } = watchBrowser();
  // Makes home.test the current server, so its picture needs the credential and a plain tab would
  // be no use. The picture on else.test needs none and may fall back to one.
  setServerBase('https://home.test');
  vi.stubGlobal('fetch', async () => new Response('', { status: 500 }));
  const save = (url: string) => saveMedia({ url, name: 'a', kind: 'image' });
  await expect(save('https://home.test/a.png')).rejects.toMatchObject({ why: 'failed' });
  expect(await save('https://else.test/a.png')).toBe('tab');
  expect([tabs, downloads]).toEqual([['https://else.test/a.png'], []]);
});

const docx = new Blob(['PK'], { type: 'application/msword' });
const web = 'https://home.test/signed/a.pdf?sig=1';

test.each<[outcome: string, file: () => Promise<Blob | string>, isAwaited: boolean, opened: string[], saved?: string]>([
  ['shows the file', async () => web, true, [web]],
  ['closes if the file didn’t come', () => Promise.reject(new Error('away')), true, [], 'away'],
  ['closes if the user has left', async () => web, false, []],
  ['closes for a download', async () => docx, true, ['blob:'], 'browser'],
])('in Safari, the press itself opens a tab, which %s', async (_, file, isAwaited, opened, saved) => {
  const { downloads } = watchBrowser();
  const tab = { opener: window, closed: false, document: document.implementation.createHTMLDocument(), close: vi.fn() };
  vi.mocked(window.open).mockReturnValue(tab as unknown as Window);
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  // Not awaited yet: the next check proves that the tab was opened before the file had come.
  const opening = openWhenFetched(file(), () => isAwaited, { name: 'a' });
  expect(window.open).toHaveBeenCalledOnce();
  // A failure becomes its message, so one column can hold a place, nothing or an error.
  expect(await opening.catch(({ message }) => message)).toBe(saved);
  expect(downloads.map(({ href }) => href.replace(/^blob:.*/, 'blob:'))).toEqual(opened);
  // The tab must be closed in each case except the one where it shows the web link.
  expect([tab.opener, tab.close.mock.calls.length > 0]).toEqual([null, opened[0] !== web]);
});

// Cancelling the share sheet (`AbortError`) counts as shared, since the user had the choice.
// Another refusal is an error and doesn't fall back to a download.
test.each<[outcome: string, canShare: boolean, refusal: string | undefined, saved: string, downloaded: number]>([
  ['is offered to other apps', true, undefined, 'shared', 0],
  ['needn’t be taken by any', true, 'AbortError', 'shared', 0],
  ['says so if the phone refuses', true, 'NotAllowedError', 'Couldn’t save it', 0],
  ['is downloaded where nothing can be shared', false, undefined, 'browser', 1],
])('in an app on an iPhone’s home screen, a file %s', async (_, canShare, refusal, saved, downloaded) => {
  const { tabs, downloads } = watchBrowser();
  vi.stubGlobal('fetch', async () => new Response(bytesOf('application/pdf')));
  const shared: string[] = [];
  const share = async ({ files = [] }: ShareData) => {
    shared.push(...files.map(({ name, type }) => `${name} ${type}`));
    if (refusal) throw new DOMException('', refusal);
  };
  const phone = { standalone: true, canShare: () => canShare, share };
  for (const [name, value] of Object.entries(phone)) {
    // Defined on `navigator` itself, which `unstubAllGlobals` doesn't undo. They must be
    // configurable, or they couldn't be deleted afterwards.
    Object.defineProperty(navigator, name, { value, configurable: true });
    onTestFinished(() => void Reflect.deleteProperty(navigator, name));
  }
  const opening = openWhenFetched(Promise.resolve(web), () => true, { name: 'a.pdf' });
  expect(await opening.catch(({ message }) => message)).toBe(saved);
  const saving = saveMedia({ url: 'https://home.test/b.pdf', name: 'b.pdf', kind: 'image' });
  expect(await saving.catch(({ message }) => message)).toBe(saved);
  // The file is both opened and saved, so where sharing isn't possible one download each makes
  // two, and no tab opens.
  expect([tabs, downloads.length]).toEqual([[], downloaded * 2]);
  expect(shared).toEqual(canShare ? ['a.pdf application/pdf', 'b.pdf application/pdf'] : []);
});

import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Sheet } from '~/shell/overlay/Sheet';
import { render } from '~/shell/ui/render';
import { followViewport } from './keyboard';

const box = <textarea aria-label="Message" />;

// The viewport ends up 420 high. A page of 300 fits in it and is moved back, one of 900 does not,
// and under a sheet the height makes no difference.
test.each([
  ['back where it has given way to the keyboard', box, 300, true],
  ['nowhere while it is higher than what is left', box, 900, false],
  [
    'nowhere under a sheet, which keeps its height',
    <Sheet key="sheet" label="Name" onClose={() => {}}>
      {box}
    </Sheet>,
    300,
    false,
  ],
])('a page that Safari has moved up for a text box goes %s', async (_, content, height, moves) => {
  const viewport = Object.assign(new EventTarget(), { height: 740, scale: 1, pageTop: 0 });
  vi.stubGlobal('visualViewport', viewport);
  const scrollTo = vi.spyOn(window, 'scrollTo').mockImplementation(() => {});
  // The test's own page is as high as its window.
  document.body.style.minHeight = '0';
  onTestFinished(() => {
    vi.unstubAllGlobals();
    document.body.removeAttribute('style');
  });
  await render(<div style={{ height }}>{content}</div>);
  followViewport();
  page.getByRole('textbox').element().focus();
  // 420 is below 0.8 of the earlier 740, which is 592, so with the field focused the keyboard
  // counts as up. The resize and the scroll each move the page back, hence two calls.
  Object.assign(viewport, { height: 420, pageTop: 320 });
  viewport.dispatchEvent(new Event('resize'));
  viewport.dispatchEvent(new Event('scroll'));
  expect(scrollTo).toHaveBeenCalledTimes(moves ? 2 : 0);
  scrollTo.mockRestore();
});

/*
 * Runs the question hook inside a small component on a real browser page, and checks which
 * paragraph the words in the box are about. The box lives outside the component, so drawing null
 * and then the component again acts as leaving the document and coming back. Tests write to the
 * box directly, tap through the buttons and move the line being read through a prop.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { boxReady } from '~/composer/attach/arrivals';
import { fileArrived, offerUpload } from '~/core/files/pendingFiles';
import { pendingFile } from '~/core/model/sharedFiles';
import { boxOf } from '~/core/sessions/drafts/box';
import { render } from '~/shell/ui/render';
import { useQuestion } from './question';

const key = '(doc) /guide.md';
const box = boxOf(key);
const guide = 'Fish.\n\nRopes are blue.\n\nNets.';

function Guide({ source = guide, mark = null }: { source?: string; mark?: number | null }) {
  const { quote = 'the whole', isRewrite, paragraph, turnTo, choose } = useQuestion(key, source, mark);
  return (
    <>
      <p data-testid="about">{isRewrite ? `Rewrite ${paragraph?.text}` : quote}</p>
      {paragraph && (
        <button type="button" onClick={() => turnTo(paragraph, 'rewrite')}>
          Rewrite
        </button>
      )}
      <button type="button" onClick={() => choose(2)}>
        Ropes
      </button>
    </>
  );
}

const ropes = page.getByRole('button', { name: 'Ropes' });
const isAbout = (quote: string) => expect.element(page.getByTestId('about')).toHaveTextContent(quote);

/** Types a question, and waits until the page has seen it. */
async function write(words: string) {
  box.write(words);
  // The hook sets a target in an effect after the words appear. Going on sooner could let a test
  // move the mark before the question is tied to its paragraph.
  await expect.poll(box.target).not.toBeNull();
}

// The box is shared by all tests here, so leftover words or targets would leak into the next one.
beforeEach(() => void box.take());

test('a question that was begun is still about its paragraph when the user comes back, also after an edit', async () => {
  const redraw = await render(<Guide />);
  await ropes.click();
  await write('Why not red?');
  await redraw(null);
  // The two new lines move the paragraph from 2 to 4. It is found by its text, and the mark on
  // "New." does not matter.
  await redraw(<Guide source={`New.\n\n${guide}`} mark={0} />);
  await isAbout('Ropes are blue.');

  // Without words, an earlier visit decides nothing.
  box.write('');
  // The hook clears the target of a blank box only when it mounts, so the tap still counts until
  // the next visit.
  await isAbout('Ropes are blue.');
  await redraw(null);
  await redraw(<Guide />);
  await isAbout('the whole');
});

test('a question is about what was being read as it was begun, until its words are gone', async () => {
  const redraw = await render(<Guide mark={0} />);
  await write('Which?');
  await redraw(<Guide mark={4} />);
  await isAbout('Fish.');
  await redraw(null);
  await redraw(<Guide mark={4} />);
  await isAbout('Fish.');
  box.write('');
  await isAbout('Nets.');

  // Nothing is being read as these words begin, which ties them to the whole document. A voice
  // that starts later does not change that.
  await redraw(<Guide />);
  await write('Who wrote this?');
  await redraw(<Guide mark={4} />);
  await isAbout('the whole');
});

test('words for a rewrite stay that, and for this very paragraph', async () => {
  const redraw = await render(<Guide mark={4} />);
  await page.getByRole('button', { name: 'Rewrite' }).click();
  await write('Shorter');
  await isAbout('Rewrite Nets.');
  // The first tap moves the rewrite to another paragraph. The second would normally give the
  // choice up, but is ignored for a rewrite.
  for (let taps = 0; taps < 2; taps += 1) {
    await ropes.click();
    await isAbout('Rewrite Ropes are blue.');
  }
  const edited = <Guide source={guide.replace('blue', 'red')} />;
  await redraw(edited);
  // The exact text is gone, and a rewrite never falls back to what stands on its line, so there is
  // no paragraph to show.
  await isAbout('Rewrite undefined');

  // A question goes to what has come in its place, but nothing is chosen there by itself.
  box.take();
  await redraw(<Guide />);
  await ropes.click();
  await isAbout('Ropes are blue.');
  await redraw(edited);
  await isAbout('the whole');
});

test('a tap on the text does not stop a question that waits for its file', async () => {
  await render(<Guide />);
  const photo = pendingFile('this page', '1', 'knot.jpg');
  offerUpload(photo, () => {});
  await write('Which knot?');
  box.attach([photo]);
  // The wait starts before the tap and is awaited only after the file has arrived, so the tap
  // falls in between, when choosing a line does nothing.
  const leaves = boxReady(key);
  await ropes.click();
  fileArrived(photo, '/up/knot.jpg');
  expect(await leaves).toBe(true);
  await isAbout('the whole');
});

/*
 * Renders two thread hits in a real browser and checks that the found word can be seen in both.
 * One thread has the word in its title, the other near the end of a long project name. The hits go
 * through the answer's schema and `shownHits` first, so the rows get their data in the shape that
 * these produce.
 */
import { MemoryRouter } from 'react-router';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { searchAnswer } from '~/core/search/searchAnswer';
import { render } from '~/shell/ui/render';
import { HitSections } from './HitSections';
import { shownHits } from './shownHits';
import './search.css';

const server = { base: 'https://workbench.example', name: 'Workbench', current: true };
const thread = (title: string, project: string) => ({
  session: title,
  title,
  project,
  server,
  live: true,
  at: 1,
  match: { title: ranges(title), project: ranges(project), recap: [] },
});
/**
 * Start and end of each match, the end exclusive: "harbour-models-and-tide-tables" gives [[19,
 * 23]], and a text without the word gives an empty list.
 */
const ranges = (text: string) => [...text.matchAll(/tide/g)].map(({ index }) => [index, index + 4]);

test('on a phone, every found word shows, in the title as in the project', async () => {
  const answer = v.parse(searchAnswer, {
    threads: [
      thread('Handle empty input in the parser of the tide tables', 'harbour'),
      thread('Why is the harmonic model so slow?', 'harbour-models-and-tide-tables'),
    ],
  });
  const sections = ['threads'] as const;
  const hits = shownHits(answer, { sections: [...sections], show: 'all', project: null, harness: null }, new Map());
  await render(
    <MemoryRouter>
      <div className="search-page">
        <HitSections hits={hits} terms={['tide']} byThread={false} onOpen={() => {}} />
      </div>
    </MemoryRouter>,
  );
  const found = page.getByText('tide', { exact: true });
  // One mark from the first title and one from the second project; the other two texts don't hold
  // the word.
  await expect.poll(() => found.elements().length).toBe(2);
  for (const mark of found.elements()) {
    const { x, y, width, height } = mark.getBoundingClientRect();
    // A mark that is clipped or covered is still in the document and would pass the count. The
    // element at its centre is the mark itself only when that point is really visible.
    expect(document.elementFromPoint(x + width / 2, y + height / 2)).toBe(mark);
  }
});

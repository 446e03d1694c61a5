import type { AskedQuestion } from '~/core/thread/messageTypes';

const bare = (label: string) => label.trim().toLowerCase();
const split = (text: string) =>
  text
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);

/**
 * Reads a stored answer, a row of labels and own words with commas between them. A label may hold commas itself, so the
 * longest that fits is taken.
 */
export function readToolAnswer(answer: string, questions: AskedQuestion[]) {
  const labels = questions
    .flatMap(({ options }) => options.map(({ label }) => split(bare(label))))
    .sort((a, b) => b.length - a.length);
  const pieces = split(answer);
  const chosen = new Set<string>();
  const own: string[] = [];
  for (let at = 0; at < pieces.length; ) {
    const fits = labels.find(
      (label) => label.length && label.every((word, on) => word === bare(pieces[at + on] ?? '')),
    );
    if (fits) chosen.add(fits.join());
    else own.push(pieces[at] as string);
    at += fits?.length ?? 1;
  }
  return { isChosen: (label: string) => chosen.has(split(bare(label)).join()), own: own.join(', ') };
}

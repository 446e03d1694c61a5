/*
 * Tests how message text is split into blocks and pieces, and what link labels, tables and copied
 * text come to. Cases for replies pass through `toSpeakableText` first, while those for typed text
 * go in as they are. The last test feeds in very long runs of a single mark to show that the
 * parsing still finishes.
 */
import { expect, test } from 'vitest';
import { sendMatchesText } from '~/core/sessions/sends/echoes';
import { linkEndMark, linkStartMark, linkUrlMark, toSpeakableText } from '~/core/thread/spoken/speakable';
import { cellPieces, messageBlocks, paragraphPieces, readTable, textToCopy } from './markedText';
import { linkLabel } from './OutsideLink';

/** A short form of the pieces: plain text as it is, links with their targets. */
const short = (text: string, read = paragraphPieces) =>
  read(text).map((piece) => {
    if (piece.as === 'link') return `${piece.text} → ${piece.target}`;
    // A path without a label starts with the question mark, as in `?src/app.ts:4`, while a
    // labelled one reads `the plan?docs/plan.md`.
    if (piece.as === 'path') return `${piece.text ?? ''}?${piece.path}`;
    return piece.as === 'words' ? piece.text : `${piece.as}:${piece.text}`;
  });

test.each([
  ['Ask a@docs.test.com or docs.test.com.', ['Ask a@docs.test.com or ', 'docs.test.com → https://docs.test.com', '.']],
  ['(https://a.test/b?c=1).', ['(', 'https://a.test/b?c=1 → https://a.test/b?c=1', ').']],
  ['Open src/app.ts:4 now', ['Open ', '?src/app.ts:4', ' now']],
])('typed text: %s', (text, pieces) => expect(short(text)).toEqual(pieces));

// A target that is not a web address comes out as a path and not as a link, `javascript:alert`
// included. Escapes in a path are decoded, so `%20` turns into a space.
test.each([
  ['[Guide](https://a.test) here', ['Guide → https://a.test', ' here']],
  ['[the plan](docs/plan.md)', ['the plan?docs/plan.md']],
  ['[bad](javascript:alert)', ['bad?javascript:alert']],
  ['[Report](/srv/Q1%20report.pdf)', ['Report?/srv/Q1 report.pdf']],
  ['At https://www.a.test/x.', ['At ', 'https://www.a.test/x → https://www.a.test/x', '.']],
])('a reply: %s', (markdown, pieces) => expect(short(toSpeakableText(markdown))).toEqual(pieces));

// A bracket pair inside an address belongs to it, as in `Tide_(sea)`, but a full-width bracket
// ends it. A dash between letters stays, and one at the end is dropped.
test.each([
  ['詳しくは https://a.test/plan。次に進みます。', 'https://a.test/plan'],
  ['参考https://ja.a.test/wiki/東京（英語）', 'https://ja.a.test/wiki/東京'],
  ['请看「https://a.test/计划」，谢谢', 'https://a.test/计划'],
  ['Siehe „https://a.test/über“ und mehr', 'https://a.test/über'],
  ['Voir « https://a.test/été » ou a.test', 'https://a.test/été'],
  ['Look at https://a.test/wiki/Tide_(sea).', 'https://a.test/wiki/Tide_(sea)'],
  ['请看docs.test.com。', 'docs.test.com'],
  ['Auf größe.com steht es', 'größe.com'],
  ['Hier: **https://a.test/plan**.', 'https://a.test/plan'],
  ['هنا https://a.test/ar؟', 'https://a.test/ar'],
  ['See https://a.test/plan—it is good.', 'https://a.test/plan'],
  ['Mehr auf https://a.test/Bose–Einstein– oder hier', 'https://a.test/Bose–Einstein'],
])('the address in %j ends where it should, in a reply and in one’s own message', (text, address) => {
  for (const written of [text, toSpeakableText(text)]) {
    // Only the first link counts, as some texts name a second host. The match below compares its
    // text and not its target.
    const [link] = paragraphPieces(written).filter(({ as }) => as === 'link');
    expect(link).toMatchObject({ text: address });
  }
});

const phish = 'https://evil.test/phish';

test.each([
  ['https://bank.test/login', phish, phish],
  ['Sign in at https://bank.test now', phish, 'Sign in at https://bank.test now (evil.test)'],
  ['ht\u200btps://bank.test', phish, phish],
  ['www.bank.de', phish, phish],
  ['bank.com', phish, phish],
  ['bank.com(login)', phish, phish],
  ['bank.de/login', phish, phish],
  ['https://www.a.test/x', 'https://a.test/x?from=mail', 'https://www.a.test/x'],
  ['README.md', 'https://forge.test/README.md', 'README.md'],
  ['sparkasse.de', phish, phish],
  ['🔒 „müller.it“', phish, phish],
  ['sparkasse.de', 'https://www.sparkasse.de/login', 'sparkasse.de'],
  ['main.rs', 'https://forge.test/main.rs', 'main.rs'],
  ['What bank.com plans', 'https://news.test/1', 'What bank.com plans (news.test)'],
  ['sparkasse.de – Anmeldung', phish, 'sparkasse.de – Anmeldung (evil.test)'],
  ['Login: sparkasse.de', phish, 'Login: sparkasse.de (evil.test)'],
  ['sparkasse.de – Anmeldung', 'https://www.sparkasse.de/login', 'sparkasse.de – Anmeldung'],
  ['Why main.rs or z. B. README.de.md fails', 'https://forge.test/1', 'Why main.rs or z. B. README.de.md fails'],
  ['\u202eknab', phish, '⟨202E⟩knab'],
])('the label %j of a link to %s shows %j', (label, target, shown) => expect(linkLabel(label, target)).toBe(shown));

test('the text of a broken link mark is kept', () => {
  expect(short(`One ${linkStartMark}two`)).toEqual(['One two']);
  // With the end mark missing, the half-written address goes and the label stays.
  expect(short(`One ${linkStartMark}two${linkUrlMark}https://a.te`)).toEqual(['One two']);
  expect(short(`One${linkEndMark} two`)).toEqual(['One two']);
});

test('paragraphs, code and tables are separate blocks, without the blank lines around blocks', () => {
  // The blank line inside the fence must survive, while those next to the code and the table must
  // go. "One" keeps its own, because another paragraph follows it.
  const markdown = 'One\n\nTwo\n\n```ts\na\n\nb\n```\n\nThree\n\n| a | b |\n|--:|:-:|\n| 1 |';
  expect(messageBlocks(toSpeakableText(markdown)).map(({ as, text }) => [as, text])).toEqual([
    ['paragraph', 'One\n\n'],
    ['paragraph', 'Two'],
    ['code', 'a\n\nb'],
    ['paragraph', 'Three'],
    ['table', '| a | b |\n|--:|:-:|\n| 1 |'],
  ]);
});

test('a table shows all cells of its longest row', () => {
  // The last row has three cells, so the head and the first row are filled up with empty ones and
  // the third column has no alignment. The escaped bar is part of its cell and does not split it.
  expect(readTable('|a|b|\n|:-:|--:|\n| x \\| y |\n|1|2|3|')).toEqual({
    head: ['a', 'b', ''],
    alignments: ['center', 'right', undefined],
    rows: [
      ['x | y', '', ''],
      ['1', '2', '3'],
    ],
  });
  // Inside a cell, code stays code even if it looks like a path, but a link to a file still
  // becomes a path.
  expect(short('**so** `a/b.ts` [c](d.md)', cellPieces)).toEqual(['strong:so', ' ', 'code:a/b.ts', ' ', 'c?d.md']);
});

test('what is copied has the addresses of its links and no marks', () => {
  const markdown = 'See [the guide](https://a.test), a.com and https://b.test.\n```\ncode\n```';
  // An address that is its own label is not repeated in brackets.
  expect(textToCopy(toSpeakableText(markdown))).toBe('See the guide (https://a.test), a.com and https://b.test.\ncode');
  const named = 'The [guide](https://a.test/guide) and the [plan.md](docs/plan.md)';
  // Only web addresses are added after a label; the path behind `plan.md` is left out.
  expect(textToCopy(toSpeakableText(named))).toBe('The guide (https://a.test/guide) and the plan.md');
});

test.each(['.', ' ', '[', '[a](', '*a ', '**a ', '- a\n', 'https://a(', linkStartMark, '|a|\n|-|'])(
  'a message of nothing but %j keeps nobody waiting',
  (mark) => {
    // The run is about 200,000 characters long whatever the mark: `[a](` is repeated 50,000 times,
    // and for `*a ` `repeat` drops the fraction and gives 66,666. No duration is asserted, so a
    // pattern that backtracks heavily shows up as a test that hardly ends.
    const text = `a${mark.repeat(200_000 / mark.length)}x`;
    for (const written of [text, toSpeakableText(text)]) {
      for (const block of messageBlocks(written)) paragraphPieces(block.text);
      textToCopy(written);
    }
    // The comparison with a sent text has to cope with the same long input, and a shared first
    // letter is no match.
    expect(sendMatchesText({ at: 0, text }, 'a')).toBe(false);
  },
);

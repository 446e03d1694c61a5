import { expect, test } from 'vitest';
import { orgBlocks } from './orgBlocks';

// In the wrapping case, the eight words take 63 columns once trimmed, within the 50 to 100 that
// count as wrapped, so a space joins the next line. The 60 wide characters take 120 columns, so
// their line break stays.
test.each<[string, string, object[]]>([
  ['a heading’s state and tags', '** TODO Call :a:b:', [{ level: 2, state: 'TODO', text: 'Call', tags: ['a', 'b'] }]],
  ['capitals that are no state', '* VAT return', [{ state: '', text: 'VAT return' }]],
  [
    'settings and drawers are hidden',
    '#+title: A\r\n:PROPERTIES:\n:ID: 1\n:END:\none\ntwo',
    [{ line: 4, text: 'one\ntwo' }],
  ],
  ['an open drawer hides nothing', ':LOGBOOK:\nkept\n* Next\n:END:', [{ text: 'kept' }, { text: 'Next' }, { line: 3 }]],
  [
    'an item takes only indented lines',
    '3) [X] done\n   thing\nafter',
    [
      { bullet: '3)', check: 'X', text: 'done\nthing' },
      { kind: 'paragraph', line: 2 },
    ],
  ],
  ['code is not parsed', '#+begin_src sh\n# note\n- x\n#+end_src', [{ kind: 'verbatim', text: '# note\n- x' }]],
  [
    'only lines that an editor has wrapped are joined',
    `Milk\n${'wrapped '.repeat(8)}\nhere\n${'牛奶'.repeat(30)}\n鸡蛋`,
    [{ text: `Milk\n${'wrapped '.repeat(8)}here\n${'牛奶'.repeat(30)}\n鸡蛋` }],
  ],
  [
    'code of a reply, and what code has put out',
    '- Run\n  ```sh\n  # all\n  df\n  ```\n#+RESULTS:\n: 42G /home\n:\n: 9G /srv',
    [{ kind: 'item' }, { kind: 'verbatim', text: '  # all\n  df' }, { text: '42G /home\n\n9G /srv' }],
  ],
  ['the end of a fence that began in a heading', '```\nSaid\n* Next', [{ text: 'Said' }, { text: 'Next' }]],
  ['a quotation is prose', '#+begin_quote\nSaid\n#+end_quote', [{ kind: 'paragraph', text: 'Said' }]],
  ['planning', 'DEADLINE: <2026-03-04 Wed>', [{ kind: 'planning', text: 'DEADLINE: 2026-03-04 Wed' }]],
])('%s', (_, source, blocks) => {
  // Each expected block names only the fields that matter, but the number of blocks must agree,
  // which proves that hidden lines yield none.
  expect(orgBlocks(source, new Set(['TODO']))).toMatchObject(blocks);
});

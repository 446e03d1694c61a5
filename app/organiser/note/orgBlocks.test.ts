import { expect, test } from 'vitest';
import { orgBlocks } from './orgBlocks';

test.each<[string, string, object[]]>([
  ['a heading’s state and tags', '** TODO Call :a:b:', [{ level: 2, state: 'TODO', text: 'Call', tags: ['a', 'b'] }]],
  ['capitals that are no state', '* VAT return', [{ state: '', text: 'VAT return' }]],
  [
    'settings and drawers are hidden',
    '#+title: A\r\n:PROPERTIES:\n:ID: 1\n:END:\none\ntwo',
    [{ line: 4, text: 'one two' }],
  ],
  ['an open drawer hides nothing', ':LOGBOOK:\nkept\n* Next\n:END:', [{ text: 'kept' }, { text: 'Next' }, { line: 3 }]],
  [
    'an item takes only indented lines',
    '3) [X] done\n   thing\nafter',
    [
      { bullet: '3)', check: 'X', text: 'done thing' },
      { kind: 'paragraph', line: 2 },
    ],
  ],
  ['code is not parsed', '#+begin_src sh\n# note\n- x\n#+end_src', [{ kind: 'verbatim', text: '# note\n- x' }]],
  ['a quotation is prose', '#+begin_quote\nSaid\n#+end_quote', [{ kind: 'paragraph', text: 'Said' }]],
  ['planning', 'DEADLINE: <2026-03-04 Wed>', [{ kind: 'planning', text: 'DEADLINE: 2026-03-04 Wed' }]],
])('%s', (_, source, blocks) => {
  expect(orgBlocks(source, new Set(['TODO']))).toMatchObject(blocks);
});

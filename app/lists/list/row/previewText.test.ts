/*
 * Pins down which signs of Markdown a preview loses, which lookalikes it keeps, and how it treats
 * cut-off input.
 */
import { expect, test } from 'vitest';
import { previewText } from './previewText';

// A text that is only a fence would become empty, so it is kept and loses just its backticks.
test.each([
  ['## Done\n**Fixed** the `login`, *finally*.', 'Done\nFixed the login, finally.'],
  ['See [`app/[id]/page.ts`](app/x.ts:4) and [the guide](https://a.dev/x_(y)).', 'See app/[id]/page.ts and the guide.'],
  ['**Use `src/**/*.ts`** for 2**10 or a ** b, 80 €*', 'Use src/**/*.ts for 2**10 or a ** b, 80 €*'],
  ['Run:\n```sh\nnpm i\n```\nThen look.\n| a |\n|---|', 'Run:\n\nThen look.'],
  ['Sizes:\n\n| a |\n|---|\n| 1 |\n\nThat’s all.', 'Sizes:\n\nThat’s all.'],
  ['*Note: `app` is [new](a.c "A file").* *¿Sí?* 2 * 3, *.log*', 'Note: app is new. ¿Sí? 2 * 3, *.log*'],
  ['```\nnpm i\n```', 'npm i'],
  ['I **fixed [the guide](https://a.dev/gui…', 'I fixed the guide'],
])('the preview of %j', (markdown, preview) => expect(previewText(markdown)).toBe(preview));

// Without the row, the same text would become "Now #1".
test('what people write stays as it is', () => expect(previewText('*Now* #1', { harness: 'matrix' })).toBe('*Now* #1'));

/*
 * Checks `linkInForm` with a table of forms. Each row is laid over three empty fields and names
 * the link or the error key to expect.
 */
import { expect, test } from 'vitest';
import { linkInForm } from './formLink';

const link = 'mivora://pair?server=https://desk.test&code=ABCD';
const asked = { server: 'https://desk.test', code: 'ABCD' };
/**
 * The `lookup` shows whether the opened link was used whole: spaces around the fields keep it, but
 * a changed code or server drops it.
 */
const opened = { server: 'desk', code: 'ABCD', lookup: 'https://find.test' };

test.each([
  [{ link }, asked],
  [{ code: link }, asked],
  [{ server: link }, asked],
  [{ server: ' desk ', code: ' ABCD ', opened }, opened],
  [
    { server: 'desk', code: 'RIGHT', opened },
    { server: 'desk', code: 'RIGHT' },
  ],
  [
    { server: 'other', code: 'ABCD', opened },
    { server: 'other', code: 'ABCD' },
  ],
  [
    { server: 'desk', link: 'mivora://pair?code=ABCD', opened },
    { server: 'desk', code: 'ABCD' },
  ],
  [{ link: 'ABCD', server: 'desk', code: 'ABCD' }, 'pairing.notALink'],
  [{ server: 'desk' }, 'pairing.needCode'],
  [{ code: 'ABCD' }, 'pairing.needServer'],
  [{ server: 'mivora://pair?code=ABCD' }, 'pairing.needServer'],
])('%j', (form, result) => expect(linkInForm({ server: '', link: '', code: '', ...form })).toEqual(result));

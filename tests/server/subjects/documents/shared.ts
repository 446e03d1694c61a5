import { Bytes, HttpError } from '../../http/answers';
import { post } from '../../http/route';
import { defineSubject } from '../../subject';
import { files } from '../conversation/files';
import { music } from '../music/player';

const articleText = (address: string) => `The sea rises twice a day, and nobody has to wind it up.

Low water was at six, and the boats lay on their sides. By noon they were afloat again.

From ${new URL(address).hostname}.`;

const isAddress = (text: string) => /^https?:\/\/\S+$/.test(text);

/** What the share page hands over: a text or a web page to be read, and links to play. */
export const shared = defineSubject({
  features: { read: true, read_page: true },
  state: () => ({
    /** Addresses that the server can't fetch itself, with the status that says so. */
    refused: new Map<string, number>(),
    count: 0,
  }),
  routes: (state, server) => [
    post('/read', ({ body }) => {
      const {
        page,
        text = '',
        title = '',
      } = body as { page?: { url: string; text?: string } } & Record<string, string>;
      // A page behind a sign-in has no text of its own.
      if (page && !page.text) throw new HttpError(422, 'the page wants a sign-in');
      const status = state.refused.get(text);
      if (status) throw new HttpError(status, 'the page could not be fetched');
      const words = page?.text ?? (isAddress(text) ? articleText(text) : text);
      state.count += 1;
      const doc = `/home/ada/read/${state.count}.md`;
      server.state(files).disk.set(doc, new Bytes(`# ${title || 'To read'}\n\n${words}\n`, 'text/markdown'));
      return { doc };
    }),
    post('/share', ({ body }) => {
      server.state(music).player.load([{ uri: String(body.text), title: String(body.text), seconds: 180 }]);
    }),
  ],
});

/*
 * Answers the requests of the composer from state that tests and samples can change between calls.
 * Uploads are the exception: their bytes go to the disk of the `files` subject, whose routes then
 * serve them by the returned path. Session settings fall back to defaults until they are first
 * posted. Photo edits read their delay and their failures when a request arrives, so both can be
 * set at any time before it.
 */
import { randomUUID } from 'node:crypto';
import { posix } from 'node:path';
import { Bytes, HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { samplePicture } from '../../media';
import { sampleCommands } from '../../samples/commands';
import { defineSubject } from '../../subject';
import { files } from './files';

interface SavedDraft {
  id: string;
  title: string;
  text: string;
  at: number;
}

/**
 * Keys are in lower case and keep the dot, because that is what `extname` returns once the name is
 * in lower case.
 */
const typesByExtension: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.ogg': 'audio/ogg',
  '.m4a': 'audio/mp4',
  '.pdf': 'application/pdf',
  '.txt': 'text/plain',
};

const photoPresets = [
  { key: 'brighten', label: 'Brighten', group: 'fix' },
  { key: 'straighten', label: 'Straighten', group: 'fix' },
  { key: 'no-people', label: 'Remove passers-by', group: 'fix' },
  { key: 'watercolour', label: 'Watercolour', group: 'style' },
  { key: 'golden-hour', label: 'Golden hour', group: 'style' },
];

const newChatModels = [
  { id: 'opus', label: 'Opus', note: 'For the hardest work' },
  { id: 'sonnet', label: 'Sonnet', note: 'For everyday work' },
  { id: 'haiku', label: 'Haiku', note: 'The fastest' },
];

/**
 * The title is the first five words: "Add moon phases to the tide table" becomes "Add moon phases
 * to the".
 */
const savedDraft = (text: string, at: number): SavedDraft => ({
  id: randomUUID(),
  title: text.split(/\s+/).slice(0, 5).join(' '),
  text,
  at,
});

/** What the composer calls: uploads, photo edits, slash commands, the model and plan mode, and saved drafts. */
export const composer = defineSubject({
  features: { photo_edit: true },
  state: () => ({
    /** Uploads under these file names are refused. */
    refusedUploads: new Set<string>(),
    /** The `why` with which the next photo edits fail, one each. */
    editFailures: [] as string[],
    editMs: 0,
    commands: [] as Json[],
    /** Which settings the sessions allow. */
    can: { model: false, plan: false },
    settings: new Map<string, { model: string; plan: boolean }>(),
    savedDrafts: [] as SavedDraft[],
  }),
  routes: (state, server) => {
    // The fallback is not stored, so reading the settings of a session leaves the map as it was.
    const settingsOf = (session: string) => state.settings.get(session) ?? { model: 'sonnet', plan: false };
    const settingsAnswer = (session: string) => ({ session, can: state.can, models: [], ...settingsOf(session) });
    return [
      post('/upload', ({ query, raw }) => {
        // Only the last segment of the name counts: "trip/boat.png" is stored, and checked for
        // refusal, as "boat.png".
        const name = posix.basename(query.get('name') ?? 'file');
        if (state.refusedUploads.has(name)) throw new HttpError(507, 'the disk is full');
        // The random folder keeps two uploads of the same name apart.
        const path = `/home/ada/uploads/${randomUUID().slice(0, 8)}/${name}`;
        // "Boat.JPG" becomes image/jpeg; an extension that is not in the table falls back to plain
        // bytes.
        const type = typesByExtension[posix.extname(name).toLowerCase()] ?? 'application/octet-stream';
        server.state(files).disk.set(path, new Bytes(raw, type));
        return { path };
      }),

      get('/photo/edit/presets', () => ({
        available: true,
        provider: 'Lumen Labs',
        presets: photoPresets,
        describe: true,
      })),
      post('/photo/edit', async () => {
        // The wait comes before the failure check, so a failing edit takes as long as one that
        // succeeds.
        await server.timers.sleep(state.editMs);
        // Takes one failure off the queue. With ["busy"] the first edit fails with that `why` and
        // the second returns a picture.
        const why = state.editFailures.shift();
        if (why) throw new HttpError(422, 'it could not be done', { why });
        return samplePicture(randomUUID());
      }),

      get('/commands', () => ({ commands: state.commands })),

      get('/session/settings', ({ query }) => {
        // Without a session the question is about a chat that does not exist yet, so the answer
        // offers models and a default instead of current values.
        const session = query.get('session');
        return session ? settingsAnswer(session) : { can: state.can, models: newChatModels, default: 'sonnet' };
      }),
      post('/session/settings', ({ body }) => {
        const session = String(body.session);
        // Fields of the body win over the stored ones, so a partial change keeps the rest: posting
        // just `plan: true` to an untouched session stores sonnet with plan on.
        const { model, plan } = { ...settingsOf(session), ...body };
        state.settings.set(session, { model: String(model), plan: plan === true });
        return settingsAnswer(session);
      }),

      get('/drafts/saved', () => ({ drafts: state.savedDrafts })),
      post('/drafts/saved', ({ body }) => {
        const draft = savedDraft(String(body.text), Number(body.at));
        // The newest draft goes first; the samples below keep the same order.
        state.savedDrafts.unshift(draft);
        return draft;
      }),
      post('/drafts/saved/delete', ({ body }) => {
        // An unknown id changes nothing and raises no error. The array is replaced, so read it
        // through `state` and don't hold on to it.
        state.savedDrafts = state.savedDrafts.filter(({ id }) => id !== body.id);
      }),
    ];
  },
  samples(state) {
    // Draft times are in seconds, hence the division; the second sample is three days old.
    const now = Date.now() / 1_000;
    state.editMs = 2_500;
    state.commands = sampleCommands;
    state.can = { model: true, plan: true };
    state.savedDrafts = [
      savedDraft('Add moon phases to the tide table, with a small icon for spring and neap tides.', now - 3_600),
      savedDraft('Find out why the backup to the boathouse takes twice as long on Sundays.', now - 3 * 86_400),
    ];
  },
  secondSamples(state) {
    state.commands = sampleCommands.filter(({ group }) => group !== 'This project');
    state.can = { model: true, plan: true };
  },
});

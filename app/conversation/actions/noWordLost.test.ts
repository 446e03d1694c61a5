/*
 * Checks drafts, sends and uploads by playing steps and then searching for the words that were
 * typed. Words and file names are numbered, w1, w2 and so on, so that one can be found again in
 * storage, in requests and on the page. World starts pages on the storage of a device and stubs
 * fetch, so that the requests that matter stay open until a step answers, refuses or loses them.
 * After a step, play reports a box that changed by itself, and fault compares where a word is with
 * what it was meant for; the first complaint ends the sequence.
 */
import { AsyncLocalStorage } from 'node:async_hooks';
import { test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import { playRandomSteps } from '~/lib/testing/randomSteps';
import { createTestActions } from './testThreadActions';

/**
 * Plays random sequences of what a user with two devices and their networks do against the real modules. After every step,
 * each word is either with the server, or in one place that the user sees and on a device; it goes out as what it was
 * written for, with the files that it was sent with; and nothing but the user changes what is being written.
 */

const steps = [
  'type',
  'type',
  'send',
  'send',
  'attach',
  'choose a file',
  'answer',
  'answer',
  'refuse',
  'lose the answer',
  'time out',
  'echo',
  'leave',
  'return',
  'reload',
  'restart',
  'reply',
  'edit',
  'give up the target',
  'retry',
  'take up an edit',
  'change what was sent',
  'wait',
  'write a new chat',
  'write a new chat',
  'choose a file for the new chat',
  'choose Ann',
  'choose an agent',
  'start the chat',
  'start the chat',
  'retry the chat',
  'take up what waits',
  'take the other device',
  'take the other device',
  'put it away at once',
  'lose the network',
] as const;
type Step = (typeof steps)[number];

interface Request {
  /**
   * Steps settle requests of the running page only; those of an ended page stay open for good.
   */
  page: number;
  path: string;
  body: Record<string, unknown>;
  settle: (response: Response | Error) => void;
}

/** What no user does. Only these may come while they write. */
const byItself: Step[] = ['answer', 'refuse', 'lose the answer', 'time out', 'echo', 'wait'];

/** What random sequences seldom reach. */
const fixed: Step[][] = [
  ['type', 'wait', 'take the other device', 'type', 'send', 'answer', 'take the other device', 'send'],
  ['type', 'take the other device', 'lose the network', 'type', 'send', 'take the other device'],
  ['type', 'put it away at once', 'type', 'put it away at once', 'return', 'put it away at once'],
  ['edit', 'type', 'send', 'refuse'],
  ['type', 'send', 'change what was sent', 'refuse', 'refuse'],
  ['type', 'send', 'change what was sent', 'lose the answer', 'lose the answer'],
  ['edit', 'type', 'send', 'type', 'edit', 'type', 'refuse', 'take up an edit', 'send', 'take up an edit', 'send'],
  ['edit', 'type', 'reply', 'type', 'send', 'answer'],
  ['reply', 'type', 'send', 'refuse', 'retry'],
  ['type', 'edit', 'type', 'send', 'refuse', 'reload'],
  ['type', 'choose a file', 'edit', 'choose a file', 'type', 'send', 'answer', 'answer', 'answer', 'send'],
  ['type', 'choose a file', 'send', 'refuse', 'retry', 'answer', 'answer'],
  [
    'type',
    'take the other device',
    'put it away at once',
    'take the other device',
    'choose a file',
    'take up what waits',
    'take the other device',
  ],
  ['type', 'choose a file', 'send', 'reload', 'retry', 'send', 'answer'],
  ['choose Ann', 'write a new chat', 'choose a file for the new chat', 'start the chat', 'write a new chat', 'answer'],
  ['write a new chat', 'choose Ann', 'leave', 'return', 'start the chat'],
  ['choose Ann', 'write a new chat', 'restart', 'start the chat', 'refuse', 'start the chat'],
  [
    'choose Ann',
    'write a new chat',
    'start the chat',
    'write a new chat',
    'refuse',
    'retry the chat',
    'start the chat',
  ],
  ['choose Ann', 'write a new chat', 'start the chat', 'leave', 'return', 'refuse', 'start the chat'],
  ['write a new chat', 'start the chat', 'reload', 'wait', 'choose Ann', 'write a new chat', 'start the chat'],
];

/** In plain texts and in JSON, where a line break ends in a letter. */
const wordsIn = (text: string): string[] => text.replaceAll('\\n', ' ').match(/\bw\d+\b/g) ?? [];

const annsChat = 'ann-sms';
const way = { service: 'sms', address: '1', room: annsChat };

interface Device {
  storage: Map<string, string>;
  /**
   * What sessionStorage holds: it outlives a reload, and a restart clears it.
   */
  tab: Map<string, string>;
}

const newDevice = (): Device => ({ storage: new Map(Object.entries(pairedWithBoth())), tab: new Map() });

/** The page that does something. Each has its own number. */
const pages = new AsyncLocalStorage<number>();
/**
 * It goes on counting from one sequence to the next, so that a leftover of an earlier one can't
 * pass for the running page.
 */
let lastPage = 0;

/** Two devices, their server and their user. */
class World {
  /**
   * The device in the user's hands. No page runs on the other one until the two are swapped.
   */
  device = newDevice();
  other = newDevice();
  /** The server's draft of the thread. */
  draft = { text: '', at: 0 };
  isOffline = false;
  page = 0;
  /** What the page knows of its visibility. */
  screen = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  requests: Request[] = [];
  messages: object[] = [];
  /** Messages that the server has, and the thread doesn't show yet. */
  accepted: string[] = [];
  typed = 0;
  /** How often the user has asked for each word to be sent, and how often it went out. */
  asked = new Map<string, number>();
  sent = new Map<string, number>();
  /** The files that a word was last sent with. */
  filesWith = new Map<string, string[]>();
  /** The names of files that were chosen. One that could not be uploaded is given up. */
  chosen = new Set<string>();
  /** What has gone wrong on the way to a server. */
  astray?: string;
  /** What each word was written for, and what it went out as. */
  meant = new Map<string, string>();
  wentAs = new Map<string, string>();
  private view?: Awaited<ReturnType<World['openThread']>>;

  startPage() {
    lastPage += 1;
    this.page = lastPage;
    return pages.run(this.page, () => this.loadPage());
  }

  private async loadPage() {
    vi.clearAllTimers();
    // The old view is dropped without its leave, as a page that is reloaded gets no chance to
    // close things in order.
    this.view = undefined;
    this.screen = Object.assign(new EventTarget(), { visibilityState: 'visible' });
    vi.stubGlobal('document', this.screen);
    const { tab } = this.device;
    vi.stubGlobal('sessionStorage', {
      getItem: (key: string) => tab.get(key) ?? null,
      setItem: (key: string, text: string) => void tab.set(key, text),
      removeItem: (key: string) => void tab.delete(key),
    });
    const { storage } = await startCore(Object.fromEntries(this.device.storage));
    // The map that the page writes to becomes the device's own, so that the next page starts from
    // what this one has stored, and fault can read it.
    this.device.storage = storage;
    const page = this.page;
    // An ended page may still await something in real time, and would go on in what belongs to the next.
    const store = storage.set.bind(storage);
    storage.set = (key, text) => (pages.getStore() === page ? store(key, text) : storage);
    vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
      if (pages.getStore() !== page) return new Promise(() => {});
      const { pathname: path, searchParams } = new URL(url);
      if (this.isOffline) return Promise.reject(new TypeError('Failed to fetch'));
      const body = init.body ? JSON.parse(String(init.body)) : { name: searchParams.get('name') };
      // This comes before the branch for /draft, so that a draft may not carry the placeholder of
      // an unfinished upload either.
      if (JSON.stringify(body).includes('uploading:')) this.astray = `a file that is not there went to ${path}`;
      if (path === '/draft') {
        // It keeps whole seconds.
        if (init.method === 'POST') this.draft = { text: body.text, at: Math.floor(body.at) };
        return Promise.resolve(Response.json(this.draft));
      }
      // What is not under test gets an empty answer at once. The five paths listed here wait for a
      // step to decide.
      if (!['/reply', '/session/edit', '/ask', '/upload', '/session/retract'].includes(path))
        return Promise.resolve(Response.json({}));
      const words = wordsIn(String(body.text));
      // A retraction names the words without delivering them. The others count when the request
      // leaves, so a message whose answer is lost counts as sent, too.
      for (const word of path === '/session/retract' ? [] : words) {
        // File names are words as well: /up/w2.png contains w2. If w1 was sent together with w2, a
        // request with w1 alone is reported.
        const missing = this.filesWith.get(word)?.find((file) => !words.includes(file));
        if (missing) this.astray = `${word} went without ${missing}`;
        this.sent.set(word, (this.sent.get(word) ?? 0) + 1);
        const toPerson = body.session === annsChat && 'a text to Ann';
        this.wentAs.set(word, toPerson || (path === '/reply' && body.reply_to ? 'a reply' : path));
      }
      return new Promise<Response>((resolve, reject) => {
        // An abort ends the request for the page, but it stays in the list. A later step may still
        // settle it: that changes nothing for the page, though with an answer the server has the
        // message after all.
        init.signal?.addEventListener('abort', () => page === this.page && reject(init.signal?.reason));
        const settle = (response: Response | Error) =>
          response instanceof Error ? reject(response) : resolve(response);
        this.requests.push({ page, path, body, settle });
      });
    });
    await this.return();
  }

  /**
   * The modules are imported here rather than at the top, so that they first load when startPage
   * has stubbed the globals and started the core.
   */
  private async openThread() {
    const { createStore } = await import('~/lib/store');
    const { createComposerText } = await import('~/composer/composerText');
    const { keepComposerDraft, composerHandle } = await import('~/composer/draft/keepComposerDraft');
    const { LiveThread } = await import('~/core/thread/LiveThread');
    const sends = await import('~/core/sessions/sends/sends');
    const { boxOf } = await import('~/core/sessions/drafts/box');
    const { waitingStore, readDraft } = await import('~/core/sessions/drafts/drafts');
    const { pruneSends } = await import('~/core/sessions/sends/echoes');
    const [text, files] = [createComposerText(), createStore<string[]>([])];
    const close = keepComposerDraft('t', text, files);
    // The stream never opens, so what the server echoes reaches the thread by way of fetchLog,
    // which reads messages whenever the thread asks for it.
    const thread = new LiveThread('t', {
      openStream: () => new Promise(() => {}),
      fetchLog: async () => ({ messages: this.messages }),
      isScreenOff: async () => false,
    } as never);
    const stop = thread.start();
    const { actions, page } = await createTestActions(thread, { isRoom: true });
    const handle = composerHandle('t', { get: () => undefined, place() {} });
    // The mocked box of the page gets the real handle, so that actions such as changeOwn write
    // into the text that the user types in.
    Object.assign(page.box, handle);
    return {
      ...sends,
      chat: await this.openNewChat(),
      text,
      files,
      handle,
      box: boxOf('t'),
      draft: () => readDraft('t'),
      edits: () =>
        waitingStore('t')
          .get()
          .filter(({ replyTo, hasBox }) => replyTo?.edit && !hasBox),
      beside: () =>
        ['t', '(new chat)'].flatMap((key) =>
          waitingStore(key)
            .get()
            .flatMap((one) => (one.replyTo?.edit || one.hasBox || !one.text ? [] : { key, ...one })),
        ),
      boxOf,
      // The sends that the user sees as rows: without those that the thread has echoed, edits
      // under way and messages that are taken back.
      rows: () =>
        pruneSends(sends.loadPendingSends('t'), thread.view.get().messages).filter(
          ({ aside, takenBack }) => !aside && !takenBack,
        ),
      actions,
      leave() {
        this.chat.close();
        close();
        stop();
      },
    };
  }

  private async openNewChat() {
    const { createStore } = await import('~/lib/store');
    const { createComposerText } = await import('~/composer/composerText');
    const { keepComposerDraft } = await import('~/composer/draft/keepComposerDraft');
    const { boxChoices, newChatDraftKey: key } = await import('~/core/sessions/drafts/drafts');
    const { changeChoices, closeChoices, openChoices } = await import('~/conversation/new/choices');
    const { sendFirstMessage } = await import('~/conversation/new/send/startChat');
    const text = createComposerText();
    const closeBox = keepComposerDraft(key, text, createStore<string[]>([]));
    openChoices({ cwd: '', agent: '', server: '', tags: [] }, false);
    const close = () => {
      closeChoices();
      closeBox();
    };
    return { text, close, changeChoices, sendFirstMessage, key, choices: () => boxChoices(key) };
  }

  /** Sends the first message of a chat to whom the screen shows. */
  private startChat(text: string, replaces?: string) {
    const { chat, loadPendingSends } = this.view ?? {};
    const choices = chat?.choices();
    const failed = loadPendingSends?.(chat?.key ?? '').find(({ id }) => id === replaces);
    // A retry uses the request kept with the failed send, not the choices on the screen. If Ann's
    // message failed and an agent was chosen since, it still goes to Ann.
    const request = failed?.chat ?? (choices && { choices, options: {}, way, agent: '', where: '' });
    if (!text || !chat || !request) return;
    this.ask(text);
    // A refusal is expected here, and shows as a failed chat that fault looks for; uncaught, it
    // would fail the whole test.
    void chat.sendFirstMessage(text, request, { showStatus() {} }, { fromBox: !replaces, replaces }).catch(() => {});
  }

  async return() {
    this.view ??= await this.openThread();
  }

  /**
   * It must run before the message is handed over, as a request may leave at once and is compared
   * with these maps. For “w1” with /up/w2.png, both w1 and w2 get the list [w2].
   */
  private ask(text: string) {
    const words = wordsIn(text);
    for (const word of words) {
      this.asked.set(word, (this.asked.get(word) ?? 0) + 1);
      this.filesWith.set(
        word,
        words.filter((other) => this.chosen.has(other)),
      );
    }
  }

  /** Begins to upload a file for a box. */
  private async chooseFile(draftKey: string, purpose: string) {
    const { sendFiles } = await import('~/composer/attach/sendFiles');
    const name = `w${++this.typed}`;
    this.chosen.add(name);
    this.meant.set(name, purpose);
    // Not awaited: the upload ends when a later step settles it, and waiting here would stop the
    // sequence.
    void sendFiles([new File(['x'], `${name}.png`)], { draftKey });
  }

  private take({ path, body }: Request) {
    if (path === '/upload' || path === '/session/retract') return;
    // A reply in the thread is kept whole, so that echo shows it as it was sent. For edits and new
    // chats the single words are enough for fault to count them as taken.
    if (path === '/reply' && body.session === 't') this.accepted.push(String(body.text));
    else for (const word of wordsIn(String(body.text))) this.accepted.push(word);
  }

  private echo() {
    const at = Date.now() / 1_000;
    for (const [index, text] of this.accepted.splice(0).entries()) {
      this.messages.push({
        id: `m${this.messages.length}`,
        role: 'user',
        at: at + index,
        parts: [{ type: 'text', text }],
      });
    }
  }

  async play(step: Step) {
    const before = this.view?.text.get();
    await pages.run(this.page, () => this.act(step));
    // It may be another page by now.
    await pages.run(this.page, () => vi.advanceTimersByTimeAsync(0));
    const after = this.view?.text.get();
    // What another device has sent leaves the box, and so does a message that could not be taken back.
    const inThread = wordsIn(JSON.stringify([this.messages, this.view?.rows()]));
    // “w1 w2” may vanish from the box if both words are now in messages or rows. With just w1
    // there, the change is reported.
    const isOver = wordsIn(before ?? '').every((word) => inThread.includes(word));
    // An empty box may be filled, since before is then an empty string and nothing was being
    // written.
    return before && byItself.includes(step) && before !== after && !isOver
      ? `“${before}” became “${after}”`
      : undefined;
  }

  private async act(step: Step) {
    const { view } = this;
    // The oldest open request is settled first. Without an open one, the steps that settle do
    // nothing.
    const request = this.requests.findIndex(({ page }) => page === this.page);
    const answered = request < 0 ? undefined : this.requests[request];
    const settle = (response: Response | Error) => {
      this.requests.splice(request, 1);
      answered?.settle(response);
    };
    if (step === 'type') view?.text.set(`${view.text.get()} w${++this.typed}`.trim());
    // A file that is uploaded already. It isn't added to chosen, so unlike the files from
    // chooseFile it may not get lost.
    if (step === 'attach') view?.handle.attach([`/up/w${++this.typed}`]);
    if (step === 'send' && view) {
      const message = view.box.withFiles(view.text.get().trim());
      const replyTo = view.box.target() ?? undefined;
      const purpose = replyTo?.edit ? '/session/edit' : replyTo ? 'a reply' : '/reply';
      // The purpose is noted at the time of sending, from the target the box has then; fault
      // compares it with the request that leaves.
      for (const word of wordsIn(message)) this.meant.set(word, purpose);
      this.ask(message);
      if (message) void view.actions.send(message, { replyTo, fromBox: true });
    }
    if (answered && step === 'answer') {
      // The server takes the message before the page hears of it. Refusing skips this; losing the
      // answer keeps it, so there the page sees a failure although the message has arrived.
      this.take(answered);
      settle(Response.json(answered.path === '/upload' ? { path: `/up/${answered.body.name}` } : {}));
    }
    if (answered && step === 'refuse') settle(Response.json({ ok: false, error: 'No' }, { status: 500 }));
    if (answered && step === 'lose the answer') {
      this.take(answered);
      settle(new TypeError('Failed to fetch'));
    }
    if (step === 'time out') await vi.advanceTimersByTimeAsync(125_000);
    if (step === 'wait') await vi.advanceTimersByTimeAsync(10_000);
    if (step === 'echo') this.echo();
    if (step === 'leave') {
      view?.leave();
      this.view = undefined;
    }
    if (step === 'return') await this.return();
    // Storage stays. The page starts again further down, when the tab is empty.
    if (step === 'restart') this.device.tab.clear();
    if (step === 'lose the network') this.isOffline = true;
    if (step === 'put it away at once') {
      this.screen.visibilityState = 'hidden';
      this.screen.dispatchEvent(new Event('visibilitychange'));
      // The hidden page gets no time beyond what is due at once; taking the other device gives it
      // not even that.
      await vi.advanceTimersByTimeAsync(0);
    }
    if (step === 'take the other device' || step === 'put it away at once') {
      // The network comes back only after the hidden page has had its turn: if that was offline,
      // its last attempt to reach the server has to fail.
      this.isOffline = false;
      [this.device, this.other] = [this.other, this.device];
      await this.startPage();
    }
    if (step === 'take up what waits') {
      const [waiting] = view?.beside() ?? [];
      if (waiting) view?.boxOf(waiting.key).show(waiting.id);
    }
    if (step === 'reload' || step === 'restart') await this.startPage();
    if (view && step === 'choose a file') {
      const { edit } = view.box.target() ?? {};
      await this.chooseFile('t', edit ? '/session/edit' : view.box.target() ? 'a reply' : '/reply');
    }
    if (step === 'reply') view?.box.setTarget({ id: 'm', text: 'Theirs' });
    // m0 or m1, depending on how much was typed, so that two edits may be of the same message or
    // of different ones.
    if (step === 'edit') view?.box.setTarget({ id: `m${this.typed % 2}`, text: 'Mine', edit: true });
    // Giving up an edit also gives up its words.
    if (step === 'give up the target' && !view?.box.target()?.edit) view?.box.setTarget(null);
    if (step === 'take up an edit') {
      const [edit] = view?.edits() ?? [];
      if (edit) view?.box.show(edit.id);
    }
    if (step === 'change what was sent') {
      const { id, text, replyTo } = view?.rows().at(-1) ?? {};
      // The change waits for the answer to its request, which a later step gives, so awaiting it
      // would block the sequence.
      if (id && text) void view?.actions.changeOwn({ sendId: id, text, replyTo });
    }
    if (step === 'retry') {
      const failed = view?.rows().find(({ state }) => state === 'failed');
      // Counted before the retry sends anything. If the words go back to the box instead, the
      // extra count does no harm, as fault objects to sending more often than asked, not less.
      if (failed) this.ask(failed.text);
      if (failed) view?.actions.retry(failed.id);
    }
    const { chat } = view ?? {};
    if (chat && step === 'write a new chat') {
      chat.text.set(`${chat.text.get()} w${++this.typed}`.trim());
      this.meant.set(`w${this.typed}`, chat.choices()?.person ? 'a text to Ann' : '/ask');
    }
    if (chat && (step === 'choose Ann' || step === 'choose an agent')) {
      const person = step === 'choose Ann' ? { id: 'ann', name: 'Ann' } : undefined;
      chat.changeChoices(() => ({ person }));
      for (const word of wordsIn(view?.boxOf(chat.key).withFiles(chat.text.get()) ?? '')) {
        this.meant.set(word, person ? 'a text to Ann' : '/ask');
        // The words may have gone out for the former choice, failed and come back; that record
        // would contradict the new purpose.
        this.wentAs.delete(word);
      }
    }
    if (chat && step === 'choose a file for the new chat')
      await this.chooseFile(chat.key, chat.choices()?.person ? 'a text to Ann' : '/ask');
    if (chat && step === 'start the chat') this.startChat(view?.boxOf(chat.key).withFiles(chat.text.get()) ?? '');
    if (chat && step === 'retry the chat') {
      const failed = view?.loadPendingSends(chat.key).find(({ state }) => state === 'failed');
      if (failed) this.startChat(failed.text, failed.id);
    }
  }

  /** What is wrong now; nothing when all words are safe. */
  fault(): string | undefined {
    if (this.astray) return this.astray;
    const taken = new Set([...this.accepted, JSON.stringify(this.messages)].flatMap(wordsIn));
    const here = wordsIn([...this.device.storage.values()].join('\n'));
    const elsewhere = wordsIn([this.draft.text, ...this.other.storage.values()].join('\n'));
    for (let at = 1; at <= this.typed; at += 1) {
      const word = `w${at}`;
      const has = (text: string) => wordsIn(text).includes(word);
      if ((this.sent.get(word) ?? 0) > (this.asked.get(word) ?? 0)) return `${word} was sent without being asked for`;
      if (this.wentAs.has(word) && this.wentAs.get(word) !== this.meant.get(word))
        return `${word} went out as ${this.wentAs.get(word)}`;
      // The server has it, or it names a chosen file, which may be given up; neither needs a place
      // here.
      if (taken.has(word) || this.chosen.has(word)) continue;
      if (![...here, ...elsewhere].includes(word)) return `${word} is on no device`;
      // Without an open view there is nothing to look at, and a word that is only on the other
      // device or with the server need not show on this page.
      if (!this.view || !here.includes(word)) continue;
      const { text, files, rows, loadPendingSends, draft, chat, beside, edits, box } = this.view;
      const places: unknown[] = [
        has(chat.text.get()) && 'the box of the new chat',
        ...loadPendingSends(chat.key).map((send) => has(send.text) && `a ${send.state} chat`),
        has(`${text.get()} ${files.get().join(' ')}`) && 'the box',
        ...rows().map((row) => has(row.text) && `a ${row.state} row`),
        ...loadPendingSends('t').map((send) => send.aside && has(send.text) && 'an edit on its way'),
        ...edits().map((edit) => has(edit.text) && 'an edit that waits'),
        // An edit lays the draft aside, and it is back when that ends.
        box.target()?.edit && has(draft().text) && !rows().some((row) => has(row.text)) && 'the draft',
      ].filter(Boolean);
      // Two devices may have gone on with the same draft.
      const isWaiting = beside().some((waiting) => has(waiting.text));
      // A word that shows here may also be elsewhere, and one that waits beside the box needs no
      // other place. Otherwise there must be exactly one: w3 both in the box and in a failed row
      // is a fault, and so is w3 in neither.
      if (places.length ? elsewhere.includes(word) : isWaiting) continue;
      if (places.length !== 1) return `${word} is in ${places.length ? places.join(' and ') : 'no place that shows'}`;
    }
    return undefined;
  }
}

async function playAll(sequence: readonly Step[]): Promise<string | undefined> {
  // The clock is faked and starts at a fixed time: steps can skip minutes, and a sequence meets
  // the same times whenever it is played.
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  const world = new World();
  await world.startPage();
  for (const step of sequence) {
    const fault = (await world.play(step)) ?? world.fault();
    if (fault) return `${fault}, after “${step}”`;
  }
  return undefined;
}

/** More of them take long, and find little more unless something has changed here. */
const runs = Number(process.env.MIVORA_RUNS ?? 25);

// With the default of 25 runs, 3 seconds for each make 75, so the 120 apply; 100 runs get 300.
test('no word is lost, doubled or sent as something else', { timeout: Math.max(120_000, 3_000 * runs) }, async () => {
  await playRandomSteps({ steps, fixed, runs, length: 25, play: playAll });
  vi.useRealTimers();
});

import type { TidyRequest } from '~/core/api/speech/voiceInput';
import type { TextKey } from '~/i18n/runtime';
import type { Store } from '~/lib/store';
import { noteTidySent, plainRegister } from '~/speech/tidy/registers';
import type { Tidied } from '~/speech/tidy/services';
import { rememberVetted, type TidySettings, takeVetted, tidyOfferApplies, tidyRequest } from '~/speech/tidy/tidyOffer';

/** Typed words that wait on the tidy card. */
export interface HeldTidy {
  /** Under which the words are stored until they are sent or back in the box. */
  id: string;
  words: string;
  /** The tidied version; absent while the server is checking. */
  tidy?: string;
  intent: string;
  /** The user pressed the tidy key, and has not asked to send yet. */
  explicit: boolean;
  /** Another register is being tried. */
  busy?: boolean;
}

export interface TidyDeps {
  settings: TidySettings;
  session?: string;
  tidyText(request: TidyRequest): Promise<Tidied>;
  /** Takes words out of the box, and returns the id under which they are stored. */
  take(words: string): string;
  /** Sends a text in place of the stored words. */
  send(text: string, id: string): void;
  /** Puts a text into the box in place of the stored words, before what it holds. */
  put(text: string, id: string): void;
  showNote(note: TextKey): void;
}

const noteFor = (why: string): TextKey =>
  ['failed', 'no_answer', 'off'].includes(why) ? 'composer.tidy.couldNot' : 'composer.tidy.nothing';

/** Everything that happens to the tidy card. An answer for a card that is no longer up changes nothing. */
export function tidyActions(card: Store<HeldTidy | null>, deps: TidyDeps) {
  const { settings, session, take, send, put, showNote } = deps;

  const dismiss = () => {
    const held = card.get();
    card.set(null);
    return held;
  };
  const putVetted = (text: string, { id }: HeldTidy) => {
    rememberVetted(text);
    put(text, id);
  };
  /** Shows the card, asks the server, and shows its version. Resolves to the reason when there is none. */
  const request = async (held: HeldTidy, overrides: Partial<TidyRequest>): Promise<string | undefined> => {
    card.set(held);
    const { messy, tidy, why } = await deps.tidyText({ ...tidyRequest(settings, held.words, session), ...overrides });
    if (card.get() !== held) return undefined;
    if (!messy) return why;
    card.set({ ...held, tidy, intent: overrides.intent ?? held.intent, busy: false });
    return undefined;
  };
  const intent = settings.intent || plainRegister;

  const sendMine = () => {
    const held = dismiss();
    if (held) send(held.words, held.id);
  };
  const check = async (held: HeldTidy) => {
    if ((await request(held, {})) !== undefined) sendMine();
  };

  return {
    dismiss,
    sendMine,

    /** Holds words that look like raw speech, and returns whether it did. They are sent if they turn out clean. */
    hold(words: string): boolean {
      if (!tidyOfferApplies(settings, words) || takeVetted(words)) return false;
      void check({ id: take(words), words, intent, explicit: false });
      return true;
    },

    /** Tidies words on request. They go back into the box if there is nothing to change. */
    async tidyNow(words: string) {
      const held = { id: take(words), words, intent, explicit: true };
      const why = await request(held, { force: true });
      if (why === undefined) return;
      dismiss();
      putVetted(words, held);
      showNote(noteFor(why));
    },

    /** Stops waiting for the check. */
    skip() {
      const held = dismiss();
      if (held?.explicit) putVetted(held.words, held);
      else if (held) send(held.words, held.id);
    },

    sendTidy() {
      const held = dismiss();
      if (!held?.tidy) return;
      noteTidySent(session, held.intent);
      send(held.tidy, held.id);
    },

    edit() {
      const held = dismiss();
      if (held?.explicit && held.tidy) putVetted(held.tidy, held);
      else if (held) put(held.words, held.id);
    },

    /** Rewrites the words in another register. */
    async retidy(register: string) {
      const held = card.get();
      if (!held?.tidy || held.busy) return;
      const why = await request({ ...held, busy: true }, { force: true, intent: register });
      if (why === undefined) return;
      card.set(held);
      showNote(noteFor(why));
    },
  };
}

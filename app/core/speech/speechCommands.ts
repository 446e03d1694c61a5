interface CommandFacts {
  /** It changes how all replies sound. The server applies any other to whatever it reads by then. */
  isKnob?: true;
  /** It leaves the reply or the sentence that is read. */
  leaves?: true;
  /** It means whatever is heard. Any other is about what the page shows. */
  fitsAnyReply?: true;
  /** It goes on by one sentence. */
  isStep?: true;
  /** The server can only turn something over. */
  turnsOver?: true;
  /** It doesn't make the player speak. */
  isQuiet?: true;
}

const knob = { isKnob: true, isQuiet: true } as const;
const step = { leaves: true, fitsAnyReply: true, isStep: true } as const;

const commands = {
  toggle: { turnsOver: true },
  stop: { leaves: true, isQuiet: true },
  mute: { ...knob, turnsOver: true },
  replay: { leaves: true },
  'replay-id': { leaves: true },
  'replay-unheard': { leaves: true },
  prev: { leaves: true },
  'jump-end': { leaves: true, fitsAnyReply: true },
  'goto-sentence': { leaves: true },
  'keep-reading': { isQuiet: true },
  'skip+': step,
  'skip-': step,
  'para+': { leaves: true, fitsAnyReply: true },
  'para-': { leaves: true, fitsAnyReply: true },
  speed0: knob,
  'speed+': knob,
  'speed-': knob,
  'vol+': knob,
  'vol-': knob,
} satisfies Record<string, CommandFacts>;

/** The commands of a server's player. */
export type SpeechAction = keyof typeof commands;

export const speechCommands: Readonly<Record<SpeechAction, CommandFacts>> = commands;

interface CommandFacts {
  /** It changes how all replies sound. */
  isKnob?: true;
  /** It doesn't make the player speak. */
  isQuiet?: true;
}

const knob = { isKnob: true, isQuiet: true } as const;

const commands = {
  toggle: {},
  stop: { isQuiet: true },
  mute: knob,
  replay: {},
  'replay-id': {},
  'replay-unheard': {},
  prev: {},
  'jump-end': {},
  'goto-sentence': {},
  'keep-reading': { isQuiet: true },
  'skip+': {},
  'skip-': {},
  'para+': {},
  'para-': {},
  speed0: knob,
  'speed+': knob,
  'speed-': knob,
  'vol+': knob,
  'vol-': knob,
} satisfies Record<string, CommandFacts>;

/** The commands of a server's player. */
export type SpeechAction = keyof typeof commands;

export const speechCommands: Readonly<Record<SpeechAction, CommandFacts>> = commands;

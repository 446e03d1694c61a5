/** Attributes for a box whose text the keyboard must leave as typed: codes, keys, commands. */
export const verbatimInput = {
  autoCapitalize: 'none',
  autoComplete: 'off',
  autoCorrect: 'off',
  spellCheck: false,
} as const;

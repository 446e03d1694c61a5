const wordSet = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/));
const counted = (words: string) => words.split(' ').map((word, index) => [word, index + 1] as const);

export const ordinalWords: ReadonlyMap<string, number> = new Map([
  ...counted('first second third fourth fifth sixth seventh eighth ninth tenth'),
  ...counted('1st 2nd 3rd 4th 5th 6th 7th 8th 9th 10th'),
]);

export const numberWords: ReadonlyMap<string, number> = new Map(
  counted('one two three four five six seven eight nine ten'),
);

/** What a recogniser writes when it mishears a number. */
export const soundAlikeNumbers: ReadonlyMap<string, number> = new Map(
  Object.entries({ won: 1, to: 2, too: 2, for: 4, fore: 4, ate: 8 }),
);

/** Words that announce a position, as in "option two". */
export const optionWords = wordSet('option number choice answer');

/** After these words a number is a time or an amount: "at three", "all three". */
export const amountWords = wordSet('at by from in into all both this these those');

export const listJoiners = wordSet('and plus also');

/** Words that don't help to tell one label from another. */
export const stopWords = wordSet(`
  a an the to of for in on at by with and or it is be as this that my your our me i we you do just from into then so
  its it's via are was
`);

/** Words that people say around an answer without changing it. */
export const fillerWords: ReadonlySet<string> = new Set([
  ...stopWords,
  ...wordSet(`
    option options number choice answer please pick choose take select go going let's lets let us i'll ill i'd id i'm
    want like would think guess um uh er erm hmm okay ok well one ones say mine give sounds good great fine perfect best
    thanks thank yeah yes yep sure definitely probably actually also plus both all of them those these here there way
    that's thats is
  `),
]);

/** Words that may turn an answer into its opposite, so an answer that holds one picks nothing. */
export const negationWords = wordSet(`
  not don't dont doesn't isn't won't neither nor except but without never instead rather or unless if none no nothing
`);

export const yesWords = wordSet(
  'yes yeah yep yup sure ok okay please thanks thank you go ahead do it absolutely definitely',
);
export const strongYesWords = wordSet('yes yeah yep yup sure ok okay ahead absolutely definitely');
export const noWords = wordSet('no nope nah please thanks thank you');
export const strongNoWords = wordSet('no nope nah');

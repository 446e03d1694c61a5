const fillers = new Set(
  'a about and did do for from how i in is it last me month my of on only say said the to was we week what when where'.split(
    ' ',
  ),
);

/** The words of a question that are worth searching for: the stand-in's whole idea of writing a query. */
export const keywordsOf = (question: string) =>
  (question.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []).filter((word) => !fillers.has(word));

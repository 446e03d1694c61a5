import type { ReplyAction, ReplySuggestion } from '~/core/thread/liveRecords';

/** Tells one set of suggested replies from the next. */
export const suggestionSet = (suggestions: ReplySuggestion[]) => suggestions.map(({ text }) => text).join('\n');

/** The same for the actions that a reply offers. */
export const actionSet = (actions: ReplyAction[]) =>
  actions.map(({ kind, label, target = '' }) => [kind, label, target].join(':')).join('\n');

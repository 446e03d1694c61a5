import type { ReplyAction, ReplySuggestion } from '~/core/thread/spoken/liveRecords';

/** Identifies a set of suggested replies. */
export const suggestionSet = (suggestions: ReplySuggestion[]) => suggestions.map(({ text }) => text).join('\n');

/** Identifies the set of actions that a reply offers. */
export const actionSet = (actions: ReplyAction[]) =>
  actions.map(({ kind, label, target = '' }) => [kind, label, target].join(':')).join('\n');

/** Names the history entry that a new document begins with, as the router names all others. Called before it starts. */
export function nameFirstEntry(): void {
  const { state } = history;
  if (!state?.key) history.replaceState({ ...state, key: String(Date.now()) }, '');
}

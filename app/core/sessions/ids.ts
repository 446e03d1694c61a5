/** A chat room that the phone itself bridges. */
export const isPhoneSession = (session: string) => session.startsWith('phone.');

/** The same chat under the id by which the user's server knows it. */
export const isLocalChat = (session: string) => session.startsWith('local:');

/** A chat that the phone bridges, under either of its ids. */
export const isBridgedSession = (session: string) => isPhoneSession(session) || isLocalChat(session);

/** A chat room that the phone itself bridges. */
export const isPhoneSession = (session: string) => session.startsWith('phone.');

/** A chat room that the phone bridges, under the id by which the user's server knows it. */
export const isLocalChat = (session: string) => session.startsWith('local:');

/** A chat that the phone bridges, under either of its ids. */
export const isBridgedSession = (session: string) => isPhoneSession(session) || isLocalChat(session);

/** The id of a chat that a server knows; nothing for a chat that lives on the phone. */
export const serverSession = (session?: string) => (session && !isPhoneSession(session) ? session : undefined);

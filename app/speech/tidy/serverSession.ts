import { isPhoneSession } from '~/core/sessions/ids';

/** The id of a chat that a server knows; nothing for a chat that lives on the phone. */
export const serverSession = (session?: string) => (session && !isPhoneSession(session) ? session : undefined);

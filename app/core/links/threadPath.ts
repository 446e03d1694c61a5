import { addressPart } from '~/lib/text';

/** The place of a thread in the app. */
export const threadPath = (session: string) => `/t/${addressPart(session)}`;

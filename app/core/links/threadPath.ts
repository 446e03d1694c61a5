import { addressPart } from '~/lib/text';

/** A thread's route in the app. */
export const threadPath = (session: string) => `/t/${addressPart(session)}`;

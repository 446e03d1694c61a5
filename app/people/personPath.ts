import { addressPart } from '~/lib/text';

/** The address of a contact's card. */
export const personPath = (id: string) => `/people/${addressPart(id)}`;

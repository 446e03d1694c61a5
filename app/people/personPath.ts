/** The address of a contact's card. */
export const personPath = (id: string) => `/people/${encodeURIComponent(id)}`;

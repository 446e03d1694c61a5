import { controlOrgListen, fetchOrgListen } from '~/core/api/organiser/orgListen';
import { OrgListenStore } from './OrgListenStore';

/** The page's store for notes and documents that are read aloud. */
export const orgListen = new OrgListenStore({ fetch: fetchOrgListen, send: controlOrgListen });

export const startOrgListen = () => orgListen.start();

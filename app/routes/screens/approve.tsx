export { ApprovePage as default } from '~/devices/pairing/ApprovePage';

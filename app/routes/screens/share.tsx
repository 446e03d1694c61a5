export { SharePage as default } from '~/organiser/SharePage';

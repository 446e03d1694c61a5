export { DigestsPage as default } from '~/lists/digests/DigestsPage';

export { SearchPage as default } from '~/lists/search/SearchPage';

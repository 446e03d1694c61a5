export { PeopleAccessPage as default } from '~/settings/access/PeopleAccessPage';

export { ServicesPage as default } from '~/settings/services/ServicesPage';

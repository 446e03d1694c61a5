export { WelcomeScreen as default } from '~/shell/start/welcome/WelcomeScreen';

export { AudioMode as default } from '~/speech/audioMode/AudioMode';

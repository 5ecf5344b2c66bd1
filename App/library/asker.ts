export { type Asker, asker } from '../shell/asker';

export { viewDocument as showDocument } from '../../platform/viewDocument';

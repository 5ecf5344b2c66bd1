export { viewDocument as showDocument } from '../../platform/files/viewDocument';

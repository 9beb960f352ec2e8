export { countOf } from '../utils/countOf';

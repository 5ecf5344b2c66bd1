export { Colors } from './Colors';
export { Fonts } from './Fonts';
export * as Images from './Images';
export { Look } from './Look';
export { Metrics } from './Metrics';

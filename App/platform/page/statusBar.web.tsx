export const LightStatusBar = () => null;

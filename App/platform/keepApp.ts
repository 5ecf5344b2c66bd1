/** Phones have the app installed: there is nothing to keep. */
export async function keepApp() {}

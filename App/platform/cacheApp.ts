/** Only needed in the browser: on phones the app is installed. */
export async function cacheApp() {}

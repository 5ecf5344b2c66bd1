const TRIES = 30;
const TRY_AGAIN_AFTER = 100;

/** Work on a browser's private files. Whoever has just closed them may hold them a moment longer: 3 seconds are enough. */
export async function whenFree<Done>(work: () => Promise<Done>, tries = TRIES): Promise<Done> {
  try {
    return await work();
  } catch (error) {
    if (tries === 1) throw error;
    await new Promise((later) => setTimeout(later, TRY_AGAIN_AFTER));
    return whenFree(work, tries - 1);
  }
}

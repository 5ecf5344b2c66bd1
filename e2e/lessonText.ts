import type { Page } from '@playwright/test';

const LESSON = /^A Letter to the Future/;
const REPLACED_TEXT = 'Whoever reads yours has never seen your street.';

/** Opens a lesson from Mateo's library, and inserts `html` into its text. The user must be signed in as Mateo. */
export async function openLessonWith(page: Page, html: string) {
  await page.route('**/learning/**', async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll(REPLACED_TEXT, () =>
      JSON.stringify(html).slice(1, -1),
    );
    await route.fulfill({ response, body });
  });
  await page.getByRole('button', { name: LESSON }).click();
}

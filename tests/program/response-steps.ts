/** Steps to a response that several tests take. */
import type { Frame } from 'playwright-core';

export const pressNext = (page: Frame, name = 'Next'): Promise<void> => page.getByRole('button', { name, exact: true }).last().click();

/** From the chosen US office action to its claims, with the first template and the first attorney. */
export async function goToClaims(page: Frame): Promise<void> {
  await pressNext(page);
  await page.getByText('Final/Non-Final - Style 1').waitFor();
  await pressNext(page);
  await page.getByLabel('Select a Responding Attorney').click();
  await page.getByText('Ada N. Marsh').click();
  await pressNext(page);
}

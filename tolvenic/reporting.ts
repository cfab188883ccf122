/** Where shared code reports failures and notable user actions. The application says where they go when it starts. */

interface Reporting {
  captureException(error: unknown): void;
  addBreadcrumb(breadcrumb: { readonly category: string; readonly message: string }): void;
}

/** Until then a failure is an uncaught error of the page. */
let reporting: Reporting = { captureException: (error) => reportError(error), addBreadcrumb: () => undefined };

export function setReporting(value: Reporting): void {
  reporting = value;
}

export const captureException = (error: unknown): void => reporting.captureException(error);
export const addBreadcrumb = (category: string, message: string): void => reporting.addBreadcrumb({ category, message });

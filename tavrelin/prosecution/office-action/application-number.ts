/** Numbers of US applications: "17/412,386", "17412386". */
export const appNumRegex = /^\s*(?:US\s?)?(?<series>\d\d)\s?\/?\s?(?<thousands>\d{3})\s?,?\s?(?<ones>\d{3})\s*$/;

/** "17/412,386"; any other text stays as it is. */
export function formatApplicationNumber(text: string): string {
  const { series, thousands, ones } = appNumRegex.exec(text)?.groups ?? {};
  return series ? `${series}/${thousands},${ones}` : text;
}

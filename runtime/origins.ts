/** The application's hosts. Pages see https://HOST.kelvo.localhost, which never leaves this machine; the shell says app://HOST. */
export const DOMAIN = 'kelvo.localhost';

export const originOf = (host: string) => `https://${host}.${DOMAIN}`;

/** undefined for an address outside the application. */
export function toAppAddress(address: string): string | undefined {
  const url = URL.parse(address);
  if (url?.protocol !== 'https:' || !url.host.endsWith(`.${DOMAIN}`)) return undefined;
  return `app://${url.host.slice(0, -DOMAIN.length - 1)}${url.pathname}${url.search}`;
}

/** In a policy or any other text. */
export const toPageAddresses = (text: string) => text.replace(/app:\/\/([\w-]+)/g, (_, host: string) => originOf(host));

/** Says in the user's words why a server could not be reached. */
const MESSAGES: Readonly<Record<string, string>> = {
  ENOTFOUND: 'The host could not be found. Please verify the URL or contact IT to check DNS settings.',
  ECONNREFUSED: 'Connection refused. This may happen if the host is blocked by a firewall or security tool.',
  ETIMEDOUT: 'The connection timed out. Please check your network or contact IT for assistance.',
};
const TLS = 'A secure connection could not be established. This may be due to SSL inspection or blocking by IT security tools.';

export function connectionError(error: unknown): Error {
  // the network's own error is the cause of the one that a request fails with
  const { cause = error } = Object(error) as Error;
  const { code = '', message = '' } = Object(cause) as NodeJS.ErrnoException;
  const isTls = /TLS|SSL|CERT|SIGNATURE/.test(code) || /TLS|certificate/.test(message);
  const text = MESSAGES[code.replace('UND_ERR_CONNECT_TIMEOUT', 'ETIMEDOUT')] ?? (isTls ? TLS : 'An error occurred while connecting.');
  return new Error(text, { cause: error });
}

/** The same for a file on its way. Other failures stay as they are. */
export function transferError(error: unknown): unknown {
  if ((error as NodeJS.ErrnoException).code === 'ENOSPC') return new Error('There is not enough space on the disk.', { cause: error });
  return error instanceof TypeError ? new Error('The connection broke off.', { cause: error }) : error;
}
